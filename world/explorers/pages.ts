/*
 * Turns the local chains into web pages for people. The first part of the path picks the chain and
 * the second the kind of page: a transaction is looked up by its id, while the address-like kinds
 * list what happened to that id. An unknown chain gives undefined, whereas an unknown transaction
 * or kind gives a 404 page.
 */
import type { Chain } from '#world/chain.ts'
import { escape, facts, page } from '#world/page.ts'
import type { Service } from '#world/service.ts'

/** /x/explorer/<network>/tx/<id>: where the wallet's links lead. */
export function explorerPages(chains: ReadonlyMap<string, Chain>): Service {
  return async ({ path }) => {
    const [, name = '', kind, id = ''] = path.split('/')
    const chain = chains.get(name)
    if (!chain) return undefined
    if (kind === 'tx') {
      const told = await chain.transaction(id)
      return told
        ? page(
            told.failed ? 'Failed on chain' : 'On chain',
            `<p>A transaction on the local ${chain.title}.</p>${facts(told.facts)}`,
          )
        : page('Not found', `<p>The local ${chain.title} doesn’t know this transaction.</p>`, 404)
    }
    // People and the app also ask explorers for things that not each of them has.
    if (!['address', 'account', 'accounts', 'asset', 'token', 'contract'].includes(kind ?? ''))
      return page('Not found', '<p>There is no such page.</p>', 404)
    // Escaping comes after the cut to 24 characters, so that no entity is split. The relative link
    // climbs from <network>/address/ to <network>/tx/.
    const links = (await chain.transactionsOf(id))
      .slice(0, 50)
      .map((one) => `<li><a href="../tx/${escape(one)}">${escape(one.slice(0, 24))}…</a></li>`)
    const list = links.length > 0 ? `<ul>${links.join('')}</ul>` : '<p>Nothing has happened here.</p>'
    return page(chain.title, `${facts({ Address: id })}<h2>Transactions</h2>${list}`)
  }
}
