/** Digits and letters as an input method types them in its wide mode: no code, number or name is found by them. */
const wide = /[０-９Ａ-Ｚａ-ｚ．]/g

export function watchTyping() {
  for (const type of ['input', 'compositionend'] as const) addEventListener(type, narrow, true)
  addEventListener('paste', paste, true)
  addEventListener('keydown', leave, true)
}

/** The Enter that ends a word of an input method does nothing else. A phone's own keyboard may send one in the midst of a word: that bears another code. */
function leave(event: KeyboardEvent) {
  if (event.isComposing && event.keyCode === 229) event.stopPropagation()
}

function narrow({ target, isComposing }: Event & { isComposing?: boolean }) {
  if (!isTextField(target) || isComposing) return
  const { value, selectionStart, selectionEnd } = target
  const text = value.replace(wide, (character) => character.normalize('NFKC'))
  if (text === value) return
  target.value = text
  target.setSelectionRange(selectionStart, selectionEnd)
}

/** The blanks around a copied text, or within a copied number, would take the room of what it says. */
function paste(event: ClipboardEvent) {
  const { target, clipboardData } = event
  if (!isTextField(target) || target.maxLength < 0) return
  const copied = clipboardData!.getData('text')
  const text = /tel|numeric|decimal/.test(target.inputMode) ? copied.replace(/\s/g, '') : copied.trim()
  if (text === copied) return
  event.preventDefault()
  document.execCommand('insertText', false, text)
}

const isTextField = (target: EventTarget | null): target is HTMLInputElement => target instanceof HTMLInputElement && /text|tel|search/.test(target.type)
