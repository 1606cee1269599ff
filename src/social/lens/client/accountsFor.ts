/*
 * Pages through the accounts that Lens lists for a persona's address and stops at the first page
 * with one that `keep` accepts. Items that can't be read drop out before `keep` sees them. Both
 * the number of pages and the length of the result are bounded.
 */
import { asList, asRecord, asText } from '#lib/asValue.ts'

import { ACCOUNT_FIELDS, type LensAccount, readLensAccount } from './LensAccount.ts'
import { lensQuery } from './lensQuery.ts'

const MOST_PAGES = 40
const MOST_ACCOUNTS = 20

const ACCOUNTS = `query($r: AccountsAvailableRequest!) { accountsAvailable(request: $r) {
  items {
    __typename
    ... on AccountManaged { account { ${ACCOUNT_FIELDS} } permissions { canExecuteTransactions } }
    ... on AccountOwned { account { ${ACCOUNT_FIELDS} } }
  }
  pageInfo { next }
} }`

/** The accounts that a persona manages or owns, up to the first page that has one for `keep`. */
export async function accountsFor(
  persona: string,
  keep: (account: LensAccount) => boolean = () => true,
): Promise<readonly LensAccount[]> {
  let cursor = ''
  for (let page = 0; page < MOST_PAGES; page++) {
    const request = { managedBy: persona, includeOwned: true, ...(cursor && { cursor }) }
    const { items, pageInfo } = asRecord((await lensQuery(ACCOUNTS, request))['accountsAvailable'])
    const listed = asList(items)
    const kept = listed.flatMap((item) => readItem(item) ?? []).filter(keep)
    cursor = asText(asRecord(pageInfo)['next'])
    // A page whose accounts are all refused by `keep` leads on to the next, while an empty page
    // ends the search even if it names a cursor.
    if (kept.length > 0 || listed.length === 0 || !cursor) return kept.slice(0, MOST_ACCOUNTS)
  }
  // Reached after 40 pages without a match, even if more would follow.
  return []
}

function readItem(item: unknown): LensAccount | undefined {
  const { __typename, account, permissions } = asRecord(item)
  const managed = __typename === 'AccountManaged'
  // Only managed accounts come with permissions; an owner can always execute.
  const canExecute = !managed || asRecord(permissions)['canExecuteTransactions'] === true
  return readLensAccount(account, { managed, canExecute })
}
