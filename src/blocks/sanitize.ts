/*
 * Cuts HTML down to fixed lists of tags, attributes and styles with DOMPurify. `sanitize` hands
 * over the tags and attributes with each call; the hook then goes over each element whose
 * attributes have been filtered, and sees to inline styles, video sources and links.
 */
import DOMPurify from 'dompurify'

const tags = [
  'a', 'b', 'blockquote', 'br', 'caption', 'code', 'col', 'colgroup', 'del', 'div', 'em', 'figcaption', 'figure', 'font', 'h1', 'h2', 'h3', 'h4', 'h5', 'h6',
  'hr', 'i', 'img', 'li', 'ol', 'p', 'pre', 's', 'section', 'small', 'source', 'span', 'strike', 'strong', 'sub', 'sup', 'table', 'tbody', 'td', 'tfoot', 'th',
  'thead', 'tr', 'u', 'ul', 'video',
]
const attributes = [
  'align', 'alt', 'color', 'colspan', 'controls', 'face', 'height', 'href', 'poster', 'rowspan', 'size', 'src', 'style', 'title', 'type', 'width',
]
/** Enough for an article; nothing that could lie over the rest of the page or load something. */
const styles = new RegExp(`^(${[
  'background-color', 'border-(?!image).*', 'color', 'display', 'font-(family|size|style|weight)', 'height', 'letter-spacing', 'line-height', 'list-style-(type|position)',
  'margin-.*', 'max-width', 'padding-.*', 'text-(align|decoration.*|indent|wrap-mode)', 'vertical-align', 'white-space.*', 'width',
].join('|')})$`)
/**
 * A margin of `10px` stays, while `-10px` or `calc(…)` goes: either could pull a block over its
 * neighbours.
 */
const isKept = (name: string, value: string) =>
  styles.test(name) && value !== 'initial' && !(name.startsWith('margin') && /^-|\(/.test(value))

/**
 * An instance of its own keeps the hook away from other uses of DOMPurify.
 */
const purifier = DOMPurify(window)

purifier.addHook('afterSanitizeAttributes', (element) => {
  if (element instanceof HTMLElement) {
    const { style } = element
    // The names are copied first, because the style's own list shrinks with each removal. It holds
    // longhands, so `margin` is tested as `margin-top` and so on.
    const dropped = [...style].filter((name) => !isKept(name, style.getPropertyValue(name)))
    for (const name of dropped) style.removeProperty(name)
  }
  if (element.matches('video, source') && !element.getAttribute('src')?.startsWith('https:')) element.removeAttribute('src')
  if (element.hasAttribute('href')) {
    // `target` is not among the allowed attributes, so it can only be set here, after the
    // filtering.
    element.setAttribute('target', '_blank')
    element.setAttribute('rel', 'noopener noreferrer')
  }
})

/** Leaves of stored HTML what an article needs: no scripts, forms or frames. */
export function sanitize(html: unknown) {
  return purifier.sanitize(String(html ?? ''), { ALLOWED_TAGS: tags, ALLOWED_ATTR: attributes, ALLOW_DATA_ATTR: false, ALLOW_ARIA_ATTR: false })
}
