import { addressesIn, isTyped } from '#agent/turn/namedAddresses.ts'
import { whoIs } from '#app/contacts/people.ts'
import { Notice } from '#app/ui/Notice.tsx'
import { usePeople } from '#chains/people/usePeople.ts'
import { shortAddress } from '#lib/format/address.ts'
import { BUNDLED_TOKENS } from '#portfolio/core/bundledTokens.ts'

import { useChatT } from './texts.ts'

const COINS = new Set(BUNDLED_TOKENS.map(({ address }) => address.toLowerCase()))

/** Marks what a model gives as somebody's address and nobody here can vouch for. */
export function StrangeAddresses({ text, typed }: { text: string; typed: readonly string[] }) {
  const addresses = addressesIn(text).filter(
    (address) => !COINS.has(address.toLowerCase()) && !isTyped(address, typed),
  )
  // Most answers have none, and nobody has to be looked up for them.
  return addresses.length > 0 && <Strangers addresses={addresses} />
}

function Strangers({ addresses }: { addresses: readonly string[] }) {
  const t = useChatT()
  const { people } = usePeople()
  const isMet = (address: string) => {
    const how = whoIs(address, people)?.how
    return how?.has('own') || how?.has('saved') || how?.has('verified')
  }
  return addresses
    .filter((address) => !isMet(address))
    .map((address) => (
      <Notice key={address} tone="bad">
        {t('tab.chat.strange', { address: shortAddress(address) })}
      </Notice>
    ))
}
