import { shortAddress } from '#lib/format/address.ts'
import type { PortfolioRow } from '#portfolio/core/portfolio.ts'
import type { SendRecipient } from '#send/steps/threeStepSend.ts'

/** The address that somebody's contact card shares, else the way to pay them at one-time addresses. */
export async function recipientOf(name: string, canPayPrivately: boolean): Promise<SendRecipient | null> {
  const { resolveMailContact } = await import('#messaging/contacts/resolveMailContact.ts')
  const { walletAddress, mailAddress, displayName } = await resolveMailContact(name)
  // Anybody can write any address into a copy of somebody's card, so it isn't called by their name.
  if (walletAddress) return { label: shortAddress(walletAddress), to: walletAddress }
  if (!canPayPrivately) return null
  const [{ resolveStealth, resolveMailAddress }, { knownToken }] = await Promise.all([
    import('#privacy/stealth/resolveStealth.ts'),
    import('#privacy/stealth/core/knownTokens.ts'),
  ])
  const isName = /^[@#]/.test(name)
  const label = isName ? name : displayName
  // Never by the name that was found: it may be somebody else's.
  const recipient = await (isName ? resolveStealth(name) : resolveMailAddress(mailAddress, label))
  const takes = ({ chainId, token: { address } }: PortfolioRow) =>
    chainId === 'monad' && (address === 'native' || !!knownToken(address))
  return recipient && { label, to: label, privately: { recipient: { ...recipient, label }, takes } }
}
