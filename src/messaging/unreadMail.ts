import { create } from 'zustand'

/**
 * How many messages and requests are unread, by account: for marks on the way to them. Counted while the mail loop runs,
 * and empty before that.
 */
export const useUnreadMail = create<Readonly<Record<string, number>>>(() => ({}))
