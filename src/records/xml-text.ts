/** What little of XML the records need; every search goes forward once, whatever the file holds. */

const namedCharacters: [reference: string, character: string][] = [
  ['&lt;', '<'], ['&gt;', '>'], ['&quot;', '"'], ['&apos;', "'"], ['&amp;', '&'],
]

function characterOf(reference: string, hex: string | undefined, decimal: string | undefined): string {
  const code = hex ? Number.parseInt(hex, 16) : Number(decimal)
  return code > 0x10ffff || (code >= 0xd800 && code <= 0xdfff) ? reference : String.fromCodePoint(code)
}

export function decodeXmlText(xml: string): string {
  const [start, ...sections] = xml.split('<![CDATA[')
  const text = start + sections.map((section) => section.replace(']]>', '')).join('')
  return namedCharacters
    .reduce(
      (decoded, [reference, character]) => decoded.replaceAll(reference, character),
      text.replace(/&#(?:x([\da-f]+)|(\d+));/gi, characterOf),
    )
    .trim()
}

/** The inside of the first element of the name, null without one that is closed. */
function elementBody(xml: string, name: string): string | null {
  const opening = xml.search(new RegExp(`<${name}[\\s/>]`))
  const start = opening < 0 ? 0 : xml.indexOf('>', opening) + 1
  if (!start) return null
  if (xml[start - 2] === '/') return ''
  const end = xml.indexOf(`</${name}>`, start)
  return end < 0 ? null : xml.slice(start, end)
}

export function xmlTagText(xml: string, name: string): string {
  return decodeXmlText(elementBody(xml, name) ?? '')
}

/** Like `elementBody`, but a file that was cut off still gives what it has. */
export function xmlSection(xml: string, name: string): string {
  return elementBody(`${xml}</${name}>`, name) ?? ''
}
