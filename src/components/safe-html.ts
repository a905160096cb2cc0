import DOMPurify from 'dompurify'

/** Whatever else an outside text holds goes; the text in it stays. Links go too: they would lead out of the app. */
const tags = [
  'p', 'br', 'div', 'span', 'h1', 'h2', 'h3', 'h4', 'h5', 'h6', 'b', 'strong', 'i', 'em', 'u', 's', 'del', 'sub', 'sup', 'font',
  'ul', 'ol', 'li', 'blockquote', 'pre', 'code', 'hr', 'img', 'table', 'thead', 'tbody', 'tr', 'th', 'td',
]
const attributes = ['style', 'src', 'alt', 'width', 'height', 'align', 'color', 'colspan', 'rowspan']
/** Nothing that moves an element out of its text or fetches something. */
const styles = [
  'color', 'background-color', 'font-size', 'font-weight', 'font-style', 'text-align', 'text-decoration-line', 'text-indent',
  'line-height', 'width', 'max-width',
]

/** HTML from outside, made fit to stand in a page of ours. */
export function safeHtml(html: string): string {
  // Nothing in a template runs or loads.
  const template = document.createElement('template')
  template.innerHTML = DOMPurify.sanitize(html, {
    ALLOWED_TAGS: tags,
    ALLOWED_ATTR: attributes,
    ALLOW_DATA_ATTR: false,
    ALLOW_ARIA_ATTR: false,
  })
  for (const element of template.content.querySelectorAll<HTMLElement>('[style]')) {
    const kept = styles.map((name) => [name, element.style.getPropertyValue(name)] as const).filter(([, value]) => value)
    element.setAttribute('style', kept.map(([name, value]) => `${name}: ${value}`).join('; '))
  }
  return template.innerHTML
}

/** What it says, in one line. */
export function htmlText(html: string): string {
  const template = document.createElement('template')
  template.innerHTML = html
  return (template.content.textContent ?? '').replace(/\s+/g, ' ').trim()
}
