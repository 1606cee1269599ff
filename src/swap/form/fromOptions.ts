import { chainLabel } from '#chains/chainLabel.ts'
import { chainById } from '#core/chains/chains.ts'
import { balanceKey } from '#core/chains/nativeToken.ts'
import { formatCoinAmount } from '#lib/format/amount.ts'
import { formatUsd } from '#lib/format/usd.ts'
import { BUNDLED_TOKENS } from '#portfolio/core/bundledTokens.ts'
import type { ExternalHolding } from '#portfolio/core/externalHolding.ts'
import type { Holding } from '#portfolio/core/holdingIn.ts'
import { isVerifiedToken } from '#portfolio/core/tokenTrust.ts'
import type { PortfolioToken } from '#portfolio/core/portfolio.ts'
import { symbolDisplayName } from '#portfolio/core/symbolDisplayName.ts'
import type { TokenOption } from '#portfolio/picker/tokenOption.ts'

import { intentsCoinOn, intentsHolding, offeredIntentsCoins } from './intentsCoins.ts'
import { swapT as t } from './texts.ts'

export type CoinOption = TokenOption & { readonly token: PortfolioToken }

export function coinOption(token: PortfolioToken, more: Partial<TokenOption> = {}): CoinOption {
  const { chainId, address, symbol } = token
  const isVerified = isVerifiedToken(chainId, address)
  return {
    key: balanceKey(chainId, address),
    token,
    symbol,
    chainId,
    address,
    chainName: chainLabel(chainId),
    // A stranger's token doesn't get the name of the coin whose symbol it took.
    name: isVerified ? (intentsCoinOn(chainId)?.name ?? symbolDisplayName(symbol)) : undefined,
    trust: !isVerified,
    ...more,
  }
}

/** The holdings by value, then every verified coin, those of the home base first. */
export function fromOptions(
  rows: readonly Holding[],
  external: readonly ExternalHolding[] | undefined,
  home: string,
): CoinOption[] {
  const viaIntents = offeredIntentsCoins()
  const [near, qtc] = viaIntents.map((coin) => intentsHolding(coin, external))
  const byValue = [...(near?.raw ? [near] : []), ...rows].toSorted((a, b) => (b.usd ?? 0) - (a.usd ?? 0))
  const held = [...(qtc?.raw ? [qtc] : []), ...byValue].map(({ token, ui, usd }) =>
    coinOption(token, {
      section: t('picker.yourTokens'),
      sub: formatCoinAmount(ui) + (usd === null ? '' : `\n${formatUsd(usd)}`),
    }),
  )
  const curated = BUNDLED_TOKENS.filter(({ chainId }) => !chainById(chainId)?.testnet).toSorted(
    (a, b) => Number(b.chainId === home) - Number(a.chainId === home),
  )
  const verified = [...viaIntents.map(({ token }) => token), ...curated]
    .map((token) => coinOption(token, { section: t('picker.verifiedTokens') }))
    .filter(({ key }) => !held.some((one) => one.key === key))
  return [...held, ...verified]
}
