/*
 * Runs small exports through the CSV splitter, the importer and the search. The importer's cases
 * cover format detection, the mapping of columns, and what happens to rows and columns that it
 * can't use. Most cases compare just the fields they are about, so an entry may hold more than is
 * listed.
 */
import { expect, test } from 'vitest'

import { importCsv } from './importCsv.ts'
import { parseCsv } from './parseCsv.ts'
import { searchEntries } from './searchEntries.ts'

// The first case has a byte order mark, blank rows and three kinds of line end. In the second, a
// quote inside an unquoted field stays as it is, and text after a closing quote is appended. In
// the third, a quoted blank survives.
test.each([
  [
    '\uFEFFa,b\r\n\r\n , \rc,\n',
    [
      ['a', 'b'],
      ['c', ''],
    ],
  ],
  ['"a\r\n""b"",",c"d,"e"f"', [['a\r\n"b",', 'c"d', 'ef"']]],
  ['"",""""," "', [['', '"', ' ']]],
])('splits %j', (text, rows) => {
  expect(parseCsv(text)).toEqual(rows)
})

// The LastPass pairs differ in one bare "&": without it the file counts as HTML and is decoded
// once, so "&amp;lt;" becomes "&lt;"; with it nothing is decoded. Likewise, backslashes are
// escapes under the KeePass header but plain characters under a browser's. A comma splits browser
// addresses only if a blank follows it.
test.each([
  [
    'bitwarden',
    'folder,favorite,type,name,notes,login_uri,login_username,login_password,login_totp\nWork,1,login,Mail,n,"a.com, b.com",ann, p ,T',
    'Work',
    {
      title: 'Mail',
      urls: ['a.com', 'b.com'],
      username: 'ann',
      password: ' p ',
      totp: 'T',
      notes: 'n',
      favorite: true,
    },
  ],
  [
    'bitwarden',
    'type,name,notes,login_uri,login_username,login_password\nnote,Door,1234,,,',
    '',
    { type: 'note', title: 'Door', notes: '1234', favorite: false },
  ],
  [
    'lastpass',
    'url,username,password,extra,name,grouping,fav\nhttp://sn,,,door 1234,Door,Home,0',
    'Home',
    { type: 'note', title: 'Door', urls: [], notes: 'door 1234', favorite: false },
  ],
  [
    'lastpass',
    'url,username,password,extra,name,grouping,fav\nhttps://a.com/?b&amp;c,,&lt;p&amp;lt;,,A,,',
    '',
    { urls: ['https://a.com/?b&c'], password: '<p&lt;' },
  ],
  [
    'lastpass',
    'url,username,password,extra,name,grouping,fav\nhttps://a.com/?b&c,,&lt;p,,A,,',
    '',
    { urls: ['https://a.com/?b&c'], password: '&lt;p' },
  ],
  [
    '1password',
    'Title,Website,Password,OTPAuth\n,c.com,p,T',
    '',
    { title: 'c.com', urls: ['c.com'], totp: 'T' },
  ],
  [
    'chrome',
    'name,url,username,password,note\nD,"d.com/?a,b",,   ,n',
    '',
    { urls: ['d.com/?a,b'], password: '   ' },
  ],
  [
    'chrome',
    'type,name,url,email,username,password,note,totp\nlogin,D,"https://d.com/?a,b, https://e.com",,,p,,',
    '',
    { urls: ['https://d.com/?a,b', 'https://e.com'] },
  ],
  [
    'generic',
    ' Login , email,password\n,e@x.org',
    '',
    { title: 'Imported', username: 'e@x.org', password: '' },
  ],
  [
    'generic',
    'Account,Login Name,Password,Web Site,Comments\nD,ann,p,d.com,n',
    '',
    { title: 'D', username: 'ann', password: 'p', urls: ['d.com'], notes: 'n' },
  ],
  [
    'generic',
    '"Account","Login Name","Password","Web Site","Comments"\r\n"D","ann","\\\\a\\",b\\\\","d.com",""',
    '',
    { password: '\\a",b\\', urls: ['d.com'] },
  ],
  [
    'chrome',
    'name,url,username,password\nE,e.com,ann,"\\\\a"",b\\"',
    '',
    { password: '\\\\a",b\\', urls: ['e.com'] },
  ],
  ['generic', 'Name,Url,Login,Pwd,Note\nD,d.com,ann,p,', '', { username: 'ann', password: 'p' }],
  ['chrome', '\uFEFFname;url;username;password\nE;e.com;ann;"p;,"', '', { username: 'ann', password: 'p;,' }],
  ['chrome', 'name,url,username,password\nE,e.com,ann,p;', '', { username: 'ann', password: 'p;' }],
])('reads a %s export, and never trims a password', (format, text, folder, entry) => {
  // The arrays must match in length, so this also proves that there is exactly one item and no
  // skipped row.
  expect(importCsv(text)).toMatchObject({ format, entries: [{ folder, entry }], skipped: [] })
})

// Cells with "0" or "false", such as Icon and Archived, don't make a column count as left out. The
// Visa row makes no item, yet its cardnumber is still named, because columns are noted before the
// entry is checked.
test.each([
  ['KeePassXC', 'Group,Title,Username,Password,URL,Notes,TOTP,Icon\nRoot,A,ann,p,,n,T,0', 'n', ['Group']],
  [
    '1Password',
    'Title,Url,Username,Password,OTPAuth,Favorite,Archived,Tags,Notes\nA,,ann,p,T,false,false,work,n',
    'n',
    ['Tags'],
  ],
  ['Dashlane', 'username,username2,title,password,note,url,otpSecret\nann,,A,p,n,,T', 'n', []],
  ['Proton Pass', 'type,name,url,email,username,password,note,totp\nlogin,A,,ann,,p,n,T', 'n', ['type']],
  [
    'NordPass',
    'name,url,username,password,note,totp,cardnumber\nA,,ann,p,n,T,\nVisa,,,,,,4111',
    'n',
    ['cardnumber'],
  ],
  [
    'Bitwarden',
    'name,notes,fields,reprompt,login_uri,login_username,login_password,login_totp\nA,n,"PIN: 1\nPUK: 2",0,,ann,p,T',
    'n\n\nPIN: 1\nPUK: 2',
    [],
  ],
])(
  'the codes and notes of %s are taken, and columns that nothing takes are named',
  (_, text, notes, leftOut) => {
    // Skipped rows aren't compared here, since the NordPass case has one.
    expect(importCsv(text)).toMatchObject({
      entries: [{ entry: { username: 'ann', totp: 'T', notes } }],
      leftOut,
    })
  },
)

test('a broken row is reported by its number, and the rest are kept', () => {
  // Blank lines aren't numbered, so B is row 3. B and G both lack the password cell, but only the
  // last row can be cut off: B is reported as empty, G as cut. D's extra cell is empty and does no
  // harm. The first Excel row is a single quoted cell that holds the whole line.
  const { entries, skipped } = importCsv(
    `name,url,password\nA,,1\n\nB,b.com\n${'C'.repeat(300)},,3\nD,,4,\nE,,cut,short\nF,,gr\uFFFDn\n"Excel,,""p,q"""\nExcel,,#NAME?\nExcel,,#NOM?\nExcel,,"1,23E+15"\nG,g.com`,
  )
  expect(entries.map(({ entry }) => entry.title)).toEqual(['A', 'D'])
  expect(skipped).toEqual([
    { row: 3, reason: expect.objectContaining({ code: 'emptyRow' }) },
    { row: 4, reason: expect.objectContaining({ code: 'tooLong' }) },
    { row: 6, reason: expect.objectContaining({ code: 'extraCells' }) },
    { row: 7, reason: expect.objectContaining({ code: 'notUtf8' }) },
    { row: 8, reason: expect.objectContaining({ code: 'bySpreadsheet' }) },
    { row: 9, reason: expect.objectContaining({ code: 'bySpreadsheet' }) },
    { row: 10, reason: expect.objectContaining({ code: 'bySpreadsheet' }) },
    { row: 11, reason: expect.objectContaining({ code: 'bySpreadsheet' }) },
    { row: 12, reason: expect.objectContaining({ code: 'cutRow' }) },
  ])
})

// The limit passed below is 2, so three rows are too many. In the last case the doubled quote
// opens another run that nothing closes.
test.each([
  ['name,password\n', 'no rows to import'],
  ['name\na\nb\nc', 'more than 2 rows; split the file'],
  ['name\n"a""', 'the file ends inside a quoted field'],
])('%j is refused whole', (text, message) => {
  // These faults concern the whole file, so they are thrown and not listed in `skipped`.
  expect(() => importCsv(text, 2)).toThrow(message)
})

test('a search looks at titles, names and addresses, never at passwords or notes', () => {
  // Oak matches by title, B by login and C by address. D has the word just in its password and
  // notes, so it must be missing.
  const { entries } = importCsv('title,login,uri,password,notes\nOak,,,1\nB,oak\nC,,oak.com,1\nD,,,oak,oak')
  // The query's blanks and capitals must make no difference.
  expect(searchEntries(entries, ' OAK ').map(({ entry }) => entry.title)).toEqual(['Oak', 'B', 'C'])
})
