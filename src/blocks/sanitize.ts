import DOMPurify from 'dompurify'

const tags = [
  'a', 'b', 'blockquote', 'br', 'caption', 'code', 'col', 'colgroup', 'del', 'div', 'em', 'font', 'h1', 'h2', 'h3', 'h4', 'h5', 'h6', 'hr', 'i', 'img',
  'li', 'ol', 'p', 'pre', 's', 'small', 'span', 'strike', 'strong', 'sub', 'sup', 'table', 'tbody', 'td', 'tfoot', 'th', 'thead', 'tr', 'u', 'ul',
]
const attributes = ['align', 'alt', 'color', 'colspan', 'face', 'height', 'href', 'rowspan', 'size', 'src', 'style', 'title', 'width']
// Enough for a text; nothing that could lie over the rest of the page or load something.
const styles = [
  'background-color', 'color', 'font-family', 'font-size', 'font-style', 'font-weight', 'height', 'line-height', 'margin-left', 'max-width',
  'padding-left', 'text-align', 'text-decoration', 'text-indent', 'vertical-align', 'white-space', 'width',
]

const purifier = DOMPurify(window)

purifier.addHook('afterSanitizeAttributes', (element) => {
  if (element instanceof HTMLElement && element.hasAttribute('style')) {
    const kept = styles.filter((name) => element.style.getPropertyValue(name)).map((name) => `${name}: ${element.style.getPropertyValue(name)}`)
    element.setAttribute('style', kept.join('; '))
  }
  if (element.hasAttribute('href')) {
    element.setAttribute('target', '_blank')
    element.setAttribute('rel', 'noopener noreferrer')
  }
})

/** Leaves of stored HTML what a text needs: no scripts, forms or frames. */
export function sanitize(html: unknown) {
  return purifier.sanitize(String(html ?? ''), { ALLOWED_TAGS: tags, ALLOWED_ATTR: attributes, ALLOW_DATA_ATTR: false, ALLOW_ARIA_ATTR: false })
}
