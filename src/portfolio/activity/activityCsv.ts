import type { ActivityRow } from './activityRow.ts'

const COLUMNS = 'date,type,chain,asset,amount,counterparty,name,hash,fee,status'
const LINE_END = '\r\n'

/** `nameOf` gives who is on the other side of a row. */
export function activityCsv(
  rows: readonly ActivityRow[],
  nameOf: (row: ActivityRow) => string | undefined,
): string {
  const sums = rows.flatMap((row) => (row.also ? [row, { ...row, ...row.also }] : [row]))
  const lines = sums.map((row) =>
    [
      row.timestamp === 0 ? null : new Date(row.timestamp).toISOString(),
      row.kind,
      row.chainName,
      (row.kind === 'swap' && row.title) || row.symbol,
      row.amountUi,
      row.counterparty,
      nameOf(row),
      row.hash,
      row.feeUi === null ? null : `${row.feeUi} ${row.feeSymbol ?? ''}`.trim(),
      row.status,
    ]
      .map(csvCell)
      .join(','),
  )
  return [COLUMNS, ...lines, ''].join(LINE_END)
}

/** Names of tokens and people come from anybody: a spreadsheet must not take one for a formula. */
export function csvCell(value: string | number | null | undefined): string {
  // In many countries spreadsheets also begin a new cell at a semicolon or a tab, whatever quotes stand around it.
  const text = String(value ?? '').replaceAll(/([;\t\r\n]\s*)(?=[=+\-@])/g, "$1'")
  const safe = /^[=+\-@\t\r]/.test(text) ? `'${text}` : text
  return /[",\r\n]|^\s|\s$/.test(safe) ? `"${safe.replaceAll('"', '""')}"` : safe
}
