import { KovraFault } from '#passwords/core/KovraFault.ts'
/** RFC 4180 with any line end, or with semicolons, as Excel saves in many countries. Blank rows go; no field is trimmed. */
export function parseCsv(text: string): string[][] {
  const rows: string[][] = []
  const isSemicolons = /^[^,\r\n]*;/.test(text)
  const [comma, unquoted] = isSemicolons ? [';', /[^;\r\n]*/y] : [',', /[^,\r\n]*/y]
  let row: string[] = []
  let at = text.startsWith('\uFEFF') ? 1 : 0
  while (at <= text.length) {
    let field = ''
    // A doubled quote closes one quoted run and opens the next.
    for (let isFirst = true; text[at] === '"'; isFirst = false) {
      const close = text.indexOf('"', at + 1)
      if (close < 0) throw new KovraFault('openQuote', 'the file ends inside a quoted field')
      field += text.slice(isFirst ? at + 1 : at, close)
      at = close + 1
    }
    unquoted.lastIndex = at
    const rest = unquoted.exec(text)?.[0] ?? ''
    row.push(field + rest)
    at += rest.length
    if (text[at++] === comma) continue
    if (row.some((one) => one.trim() !== '')) rows.push(row)
    row = []
  }
  return rows
}
