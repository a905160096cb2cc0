const blockNames = 'p|div|li|h[1-6]|section|article|blockquote'
const blockTag = new RegExp(`<(${blockNames})(\\s(?:"[^"]*"|'[^']*'|[^"'>])*)?>`, 'gi')
const styleAttribute = /\sstyle\s*=\s*(?:"([^"]*)"|'([^']*)')/i

const added = 'text-align:justify;'

/** Justifies every block of the text that has no alignment of its own. */
export function justifyHtml(html: unknown): string {
  const text = String(html ?? '').trim()
  if (!text) return ''
  if (text.search(blockTag) < 0) return `<p style="${added}">${text}</p>`
  return text.replace(blockTag, (tag, name: string, attributes = '') => {
    if (/text-align\s*:/i.test(attributes)) return tag
    const [old, double, single = ''] = styleAttribute.exec(attributes) ?? []
    if (old === undefined) return `<${name}${attributes} style="${added}">`
    const kept = closed((double ?? single).replaceAll('&quot;', '"')).replaceAll('"', '&quot;')
    return `<${name}${attributes.replace(old, () => ` style="${kept}${added}"`)}>`
  })
}

/** With one semicolon at the end. */
function closed(style: string): string {
  const rules = style.trim().replace(/[;\s]+$/, '')
  return rules && `${rules};`
}
