// Only remembered tokens show among an account's holdings with a value.

import { nearKeys } from '#config/storageKeys/near.ts'
import { isNearTokenId } from '#core/chains/addressClass.ts'
import { attempt } from '#lib/attempt.ts'
import { readLocalList, writeLocalList } from '#lib/localList.ts'

const MOST = 40

/** The newest first. */
export function getRememberedNearTokens(accountId: string): string[] {
  if (!accountId) return []
  return readLocalList(nearKeys.tokens + accountId)
    .filter((id): id is string => typeof id === 'string' && isNearTokenId(id) && id === storedForm(id))
    .slice(0, MOST)
}

/** Answers whether the list has the token now. */
export function rememberNearToken(accountId: string, tokenId: string): boolean {
  const id = storedForm(tokenId)
  const known = getRememberedNearTokens(accountId)
  if (accountId && isNearTokenId(id) && !known.includes(id))
    attempt(() => writeLocalList(nearKeys.tokens + accountId, [id, ...known].slice(0, MOST)))
  return getRememberedNearTokens(accountId).includes(id)
}

const storedForm = (id: string) => id.trim().toLowerCase()
