import { type BlockMark, markedEnd } from './blockMarks.ts'

/** For each bucket, in lower case, how many of its listed blocks have been read. */
export type MailCursors = Readonly<Record<string, number>>

/** How far an inbox was read. */
export interface ScanPosition {
  /** The day of the last pass that read everything. */
  readonly day: number
  readonly cursors: MailCursors
}

/** What the read entries were, to see whether they still stand there. */
export type MailMarks = Readonly<Record<string, readonly BlockMark[]>>

/** So many blocks of a bucket are read in one pass. */
export const MAIL_SCAN_WINDOW = 512

export const cursorsOf = (marks: MailMarks): MailCursors =>
  Object.fromEntries(Object.entries(marks).map(([bucket, read]) => [bucket, markedEnd(read)]))
