const NAMED = new Map(Object.entries({ amp: '&', lt: '<', gt: '>', quot: '"', apos: "'", nbsp: ' ' }))

/** The result is plain text, to be shown as such: "&lt;b&gt;" gives "<b>". */
export function htmlToText(html: string): string {
  // No pattern reads past the next "<", so a long run of them can't stall the page.
  return html
    .replace(/<br\s*\/?>/gi, '\n')
    .replace(/<\/p>\s*<p(\s[^<>]*)?>/gi, '\n\n')
    .replace(/<[^<>]*>/g, '')
    .replace(/&(#\d{1,7}|#x[\da-f]{1,6}|[a-z]{2,6});/gi, (whole, name: string) =>
      name.startsWith('#') ? character(Number(`0${name.slice(1)}`)) : (NAMED.get(name) ?? whole),
    )
    .trim()
}

function character(code: number): string {
  const isSurrogate = code >= 0xd800 && code <= 0xdfff
  return code >= 1 && code <= 0x10ffff && !isSurrogate ? String.fromCodePoint(code) : ''
}
