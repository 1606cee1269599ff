import type { MailCursors, MailMarks } from '#core/mail/mailCursors.ts'

import { type AccountSealer, sealedAccountStore } from './sealedAccountStore.ts'

/** What the stores need to know of the records; each feature hands in its own, fuller types. */
export interface AccountRecords {
  /** `key` is in lower case. */
  contact: { key: string }
  thread: { sessionId: string; lastMessageAt: number }
  message: { id: string; timestamp: number }
  request: { sessionId: string }
  /** How far a scan for private payments has come, and what it found. */
  stealth: { cursor: number; found: readonly unknown[] }
}

const FIXED = [
  'contacts',
  'threads',
  'requests',
  'ignored',
  'cursors',
  'marks',
  'scan-day',
  'first-block',
  'drafts',
  'stealth',
  'private-recipients',
  'stealth-paid',
  'payers',
  'told-apart',
  'private-arrivals',
  'transfer-recipients',
  'addresses',
]

/** What the messenger and the scan for private payments keep of an account. Lists have their newest first. */
export function createAccountStores<Records extends AccountRecords>(sealer: AccountSealer) {
  type Of<Name extends keyof AccountRecords> = Records[Name]
  const list = <Item>(account: string, name: string) =>
    sealedAccountStore<readonly Item[]>(sealer, account, name, [])
  const contacts = (account: string) => list<Of<'contact'>>(account, 'contacts')
  const threads = (account: string) => list<Of<'thread'>>(account, 'threads')
  const requests = (account: string) => list<Of<'request'>>(account, 'requests')
  const ignored = (account: string) => list<string>(account, 'ignored')
  const messages = (account: string, sessionId: string) =>
    list<Of<'message'>>(account, `m-${sessionId.slice(2, 26).toLowerCase()}`)
  const cursors = (account: string) => sealedAccountStore<MailCursors>(sealer, account, 'cursors', {})
  const marks = (account: string) => sealedAccountStore<MailMarks>(sealer, account, 'marks', {})
  const scanDay = (account: string) => sealedAccountStore<number | null>(sealer, account, 'scan-day', null)
  const firstBlock = (account: string) =>
    sealedAccountStore<bigint | null>(sealer, account, 'first-block', null)
  const drafts = (account: string) =>
    sealedAccountStore<Readonly<Record<string, string>>>(sealer, account, 'drafts', {})
  const stealth = (account: string) =>
    sealedAccountStore<Of<'stealth'>>(sealer, account, 'stealth', { cursor: 0, found: [] })

  return {
    loadMailContacts: (account: string) => contacts(account).read(),
    saveMailContact: (account: string, contact: Of<'contact'>) =>
      contacts(account).change((all) => [contact, ...all.filter(({ key }) => key !== contact.key)]),
    findMailContact: async (account: string, text: string) =>
      (await contacts(account).read()).find(({ key }) => key === text.toLowerCase()) ?? null,

    loadMailThreads: (account: string) => threads(account).read(),
    findMailThread: async (account: string, sessionId: string) =>
      (await threads(account).read()).find((thread) => isSame(thread.sessionId, sessionId)) ?? null,
    saveMailThread: (account: string, thread: Of<'thread'>) =>
      threads(account).change((all) => [
        thread,
        ...all.filter(({ sessionId }) => !isSame(sessionId, thread.sessionId)),
      ]),
    /** For what must change in several threads at once. */
    changeMailThreads: (account: string, change: (all: readonly Of<'thread'>[]) => readonly Of<'thread'>[]) =>
      threads(account).change(change),
    /** Leaves the thread at its place in the list. */
    patchMailThread: (account: string, sessionId: string, fields: Partial<Of<'thread'>>) =>
      threads(account).change((all) =>
        all.map((thread) => (isSame(thread.sessionId, sessionId) ? { ...thread, ...fields } : thread)),
      ),

    /** Oldest first. */
    loadMailMessages: (account: string, sessionId: string) => messages(account, sessionId).read(),
    /** Adds those that are not there yet. */
    mergeMailMessages: (account: string, sessionId: string, more: readonly Of<'message'>[]) =>
      messages(account, sessionId).change((all) => {
        // Stored ones first: times are whole seconds, and within one the order of arrival decides.
        const byId = new Map(all.map((message) => [message.id, message]))
        for (const message of more) if (!byId.has(message.id)) byId.set(message.id, message)
        return [...byId.values()].toSorted((a, b) => a.timestamp - b.timestamp)
      }),

    loadMailRequests: (account: string) => requests(account).read(),
    /** Keeps the one that is there. */
    addMailRequest: (account: string, request: Of<'request'>) =>
      requests(account).change((all) =>
        all.some(({ sessionId }) => isSame(sessionId, request.sessionId)) ? all : [request, ...all],
      ),
    removeMailRequest: (account: string, sessionId: string) =>
      requests(account).change((all) => all.filter((request) => !isSame(request.sessionId, sessionId))),

    loadIgnoredMailSenders: (account: string) => ignored(account).read(),
    ignoreMailSender: (account: string, sender: string) =>
      ignored(account).change((all) => (all.some((one) => isSame(one, sender)) ? all : [...all, sender])),

    loadMailCursors: (account: string) => cursors(account).read(),
    saveMailCursors: (account: string, next: MailCursors) => cursors(account).change(() => next),
    /** The last entry of each bucket that was read, and some before it. */
    loadMailMarks: (account: string) => marks(account).read(),
    saveMailMarks: (account: string, next: MailMarks) => marks(account).change(() => next),
    /** The UTC day of the last pass that read all mail. */
    loadMailScanDay: (account: string) => scanDay(account).read(),
    saveMailScanDay: (account: string, day: number) => scanDay(account).change(() => day),
    /** The newest block when this device first looked for mail. */
    loadMailFirstBlock: (account: string) => firstBlock(account).read(),
    saveMailFirstBlock: (account: string, block: bigint) => firstBlock(account).change(() => block),

    /** What is typed and not sent, by its place. */
    loadMailDrafts: (account: string) => drafts(account).read(),
    changeMailDrafts: (account: string, ...change: Parameters<ReturnType<typeof drafts>['change']>) =>
      drafts(account).change(...change),

    loadStealthScanState: (account: string) => stealth(account).read(),
    /** From what is stored by then: a scan, a look at balances and a move may all end at once. */
    saveStealthScanState: (account: string, change: (stored: Of<'stealth'>) => Of<'stealth'>) =>
      stealth(account).change(change),

    /** `all` are its threads: only the account's key opens their list, and by now it may be gone. Goes on where a deletion fails. */
    deleteAccountStores: async (account: string, all: readonly Pick<Of<'thread'>, 'sessionId'>[]) => {
      await Promise.allSettled([
        ...all.map(({ sessionId }) => messages(account, sessionId).remove()),
        ...FIXED.map((name) => sealedAccountStore(sealer, account, name, null).remove()),
      ])
    },
  }
}

function isSame(a: string, b: string): boolean {
  return a.toLowerCase() === b.toLowerCase()
}
