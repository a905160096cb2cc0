const titled = /^(?:\s|<br\s*\/?>)*<(p|div|h[1-6]|section|strong|b)(?:\s[^>]*)?>([\s\S]*?)<\/\1>(?:\s|<br\s*\/?>)*/i

/** Without a first block that only says what the popup is called already. */
export function stripLeadingRuleTitle(html: string, title: string): string {
  const [block = '', , text = ''] = titled.exec(html) ?? []
  const plain = (value: string) => value.replace(/<[^>]*>|&nbsp;|\s/g, '')
  return block && plain(title) && plain(text) === plain(title) ? html.slice(block.length) : html
}
