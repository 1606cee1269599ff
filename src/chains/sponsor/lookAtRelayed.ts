import type { PaymentLook } from '#chains/lookAtPayment.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import { ANSWER_MS, isRecent, type Relayed, type RelayedList } from './relayedList.ts'

/** What the network says of a nonce. */
export type NonceFate =
  /** No node has seen it used. `isOver`: nobody hands in what was signed with it any more. Whoever has it still can. */
  | { readonly is: 'open'; readonly isOver: boolean }
  /** Used by the one with this id. */
  | { readonly is: 'landed'; readonly id: string; readonly hash: Hex; readonly hadEffect: boolean }
  /** "used": nothing that explains it could be read. */
  | { readonly is: 'canceled' | 'expired' | 'used' | 'unreadable' }

/** The table of `docs/pay.md`: what is known of a signed payment, what happens next, and what the list of payments says. */
export async function lookAtRelayed<Item extends Relayed>(
  list: RelayedList<Item>,
  item: Item,
  fate: NonceFate,
): Promise<PaymentLook> {
  switch (fate.is) {
    case 'landed': {
      const isOwn = await list.isMadeBy(item, fate.id)
      await list.settle(item.nonce, item)
      return isOwn ? { is: fate.hadEffect ? 'done' : 'reverted', hash: fate.hash } : { is: 'canceled' }
    }
    case 'canceled':
      await list.settle(item.nonce, item)
      return { is: 'canceled' }
    case 'expired':
      return { is: 'unsent' }
    case 'used':
      return { is: isRecent(item) ? 'pending' : 'over' }
    case 'open':
    case 'unreadable':
      if (await list.isReplaced(item)) return { is: 'replaced' }
      // A node may be behind what another has said.
      if (fate.is !== 'open' || item.settledAtMs !== undefined)
        return { is: isRecent(item) ? 'pending' : 'unknown' }
      // Its page looks longer before it says so: a refusal may answer the repetition of a request that went through.
      if (fate.isOver) return { is: Date.now() - item.atMs > ANSWER_MS ? 'unsent' : 'pending' }
      void list.handInAgain(item)
      return { is: 'pending', givesWay: true }
  }
}
