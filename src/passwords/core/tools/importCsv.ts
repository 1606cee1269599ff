import { KovraFault } from '#passwords/core/KovraFault.ts'
import { type Entry, MAX_TITLE, validateEntry } from '#passwords/core/records/entry.ts'

import { parseCsv } from './parseCsv.ts'
import { splitAddresses } from './splitAddresses.ts'

export type CsvFormat = 'bitwarden' | 'lastpass' | '1password' | 'chrome' | 'generic'

export interface CsvImport {
  readonly format: CsvFormat
  readonly entries: readonly { readonly entry: Entry; readonly folder: string }[]
  /** The header is row 1; blank rows don't count. */
  readonly skipped: readonly { readonly row: number; readonly reason: unknown }[]
  /** The columns with values that no item has taken. */
  readonly leftOut: readonly string[]
}

/** The first of these columns that has a value, untrimmed. */
type Cell = (...columns: string[]) => string
type Row = Partial<Entry> & Pick<Entry, 'title' | 'urls'> & { folder?: string }

const MAX_FOLDER_NAME = 128
/** How LastPass marks a note. */
const SECURE_NOTE = 'http://sn'
/** LastPass writes some of its exports as HTML, passwords too. */
const HTML: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', '#39': "'", '#039': "'" }
const IN_HTML = /&(amp|lt|gt|quot|#0?39);/g
/** KeePass puts a backslash before quotes and backslashes, where others double a quote. */
const KEEPASS = /^\uFEFF?"?account"?[,;]"?login name"?[,;]/i
/** What a byte of another encoding is read as. */
const UNDECODED = '\uFFFD'
/** What spreadsheets make of a password that begins as a formula does ("#NAME?", in their language), or that is a long number. */
const BY_SPREADSHEET = /^(#¿?\p{Lu}+\?|#ERROR!|\d([.,]\d+)?E\+\d+)$/u

/** What KeePassXC and Proton Pass, 1Password, and Dashlane call them. */
const CODE_COLUMNS = ['totp', 'otpauth', 'one-time password', 'otpsecret', 'otpurl']

const COLUMNS: Record<CsvFormat, (cell: Cell) => Row> = {
  bitwarden: (cell) => ({
    folder: cell('folder'),
    type: cell('type') === 'note' ? 'note' : 'login',
    title: cell('name'),
    urls: splitAddresses(cell('login_uri')),
    username: cell('login_username'),
    password: cell('login_password'),
    totp: cell('login_totp'),
    // The custom fields are one text, a line for each.
    notes: [cell('notes'), cell('fields')].filter(Boolean).join('\n\n'),
    favorite: cell('favorite') === '1',
  }),
  lastpass: (cell) => ({
    folder: cell('grouping'),
    type: cell('url') === SECURE_NOTE ? 'note' : 'login',
    title: cell('name'),
    urls: cell('url') === SECURE_NOTE ? [] : alone(cell('url')),
    username: cell('username'),
    password: cell('password'),
    totp: cell('totp'),
    notes: cell('extra'),
    favorite: cell('fav') === '1',
  }),
  '1password': (cell) => ({
    title: cell('title'),
    urls: splitAddresses(cell('url', 'website')),
    username: cell('username'),
    password: cell('password'),
    totp: cell(...CODE_COLUMNS),
    notes: cell('notes', 'notesplain', 'note'),
  }),
  chrome: (cell) => ({
    title: cell('name'),
    // Proton Pass has these columns, too, and names several addresses. A browser's holds no blank.
    urls: cell('url').split(/,\s+/).flatMap(alone),
    username: cell('username', 'email'),
    password: cell('password'),
    totp: cell(...CODE_COLUMNS),
    notes: cell('note', 'notes'),
  }),
  // The last names are those of KeePass and RoboForm.
  generic: (cell) => ({
    title: cell('title', 'name', 'account'),
    urls: splitAddresses(cell('url', 'website', 'uri', 'web site')),
    username: cell('username', 'login', 'email', 'login name'),
    password: cell('password', 'pwd'),
    totp: cell(...CODE_COLUMNS),
    notes: cell('notes', 'note', 'comments'),
  }),
}

export function detectCsvFormat(header: readonly string[]): CsvFormat {
  const names = header.map(columnName)
  const has = (...columns: string[]) => columns.every((column) => names.includes(column))
  if (has('login_uri', 'login_password')) return 'bitwarden'
  if (has('grouping', 'extra', 'url')) return 'lastpass'
  if (has('otpauth') || has('title', 'url', 'username', 'password')) return '1password'
  return has('name', 'url', 'username', 'password') ? 'chrome' : 'generic'
}

/** Another password manager's export. A row that makes no item is reported, and the rest are kept. */
export function importCsv(text: string, maxRows = 10_000): CsvImport {
  const [header = [], ...rows] = parseCsv(KEEPASS.test(text) ? withDoubledQuotes(text) : text)
  if (rows.length === 0) throw new KovraFault('noRows', 'no rows to import')
  if (rows.length > maxRows)
    throw new KovraFault('tooManyRows', `more than ${maxRows} rows; split the file`, { count: maxRows })
  const format = detectCsvFormat(header)
  const names = header.map(columnName)
  // No "&" stands alone there, though addresses are full of them.
  const isHtml = format === 'lastpass' && !/[&<>]/.test(text.replace(IN_HTML, ''))
  const endsInRow = !/[\r\n]$/.test(text)
  const entries: CsvImport['entries'][number][] = []
  const skipped: CsvImport['skipped'][number][] = []
  const leftOut = new Set<number>()
  for (const [at, row] of rows.entries()) {
    const taken = new Set<number>()
    const cell: Cell = (...columns) => {
      const place = columns.map((column) => names.indexOf(column)).find((one) => row[one])
      if (place === undefined) return ''
      taken.add(place)
      const value = row[place] ?? ''
      return isHtml ? value.replace(IN_HTML, (found, name: string) => HTML[name] ?? found) : value
    }
    try {
      // Its password would be cut short, or be another column's value.
      if (row.slice(names.length).some(Boolean))
        throw new KovraFault('extraCells', 'more values than columns: one may have been split')
      if (endsInRow && at === rows.length - 1 && row.length < (rows[at - 1]?.length ?? 0))
        throw new KovraFault('cutRow', 'the file ends in the middle of this row')
      // Excel leaves a file with commas in one column where it separates by semicolons, and quotes each row that has quotes.
      if (row.length < names.length && row[0]?.includes(',"')) throw overwritten()
      const { folder = '', ...fields } = COLUMNS[format](cell)
      // "0" or "false" is how exports say no. A bank card may make no item, and still isn't an empty row.
      for (const [place, value] of row.entries())
        if (!taken.has(place) && value.trim() && !/^(0|false)$/i.test(value)) leftOut.add(place)
      entries.push({ entry: entryOf(fields), folder: folder.slice(0, MAX_FOLDER_NAME) })
    } catch (error) {
      skipped.push({ row: at + 2, reason: error })
    }
  }
  const leftOutNames = [...leftOut].toSorted((a, b) => a - b).map((place) => header[place]?.trim() ?? '')
  return { format, entries, skipped, leftOut: leftOutNames }
}

function entryOf(fields: Omit<Row, 'folder'>): Entry {
  const title = fields.title.trim() || fields.urls[0]?.slice(0, MAX_TITLE) || 'Imported'
  const entry = validateEntry({ ...fields, title })
  if (!entry.password && !entry.notes && !entry.totp && !entry.username)
    throw new KovraFault('emptyRow', 'empty row')
  if (entry.password.includes(UNDECODED))
    throw new KovraFault('notUtf8', 'the password has an unreadable character. Export the file as UTF-8')
  if (BY_SPREADSHEET.test(entry.password)) throw overwritten()
  return entry
}

const overwritten = () =>
  new KovraFault('bySpreadsheet', 'a spreadsheet has overwritten the password. Export it again')
const withDoubledQuotes = (text: string) =>
  text.replace(/\\(["\\])/g, (escaped) => (escaped === '\\"' ? '""' : '\\'))
const columnName = (name: string) => name.trim().toLowerCase()
const alone = (url: string) => (url.trim() === '' ? [] : [url.trim()])
