/*
 * Lists what the vault holds: its address to copy, the total in dollars, the MON balance and a
 * short list of tokens. The parts load separately, so each line copes with its source not being
 * there yet. Privacy mode masks the amounts but leaves the address and token names readable.
 */
import { CopyRow } from '#app/ui/CopyRow.tsx'
import { copyText } from '#app/ui/copyText.ts'
import { Facts } from '#app/ui/Facts.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { shortAddress } from '#lib/format/address.ts'
import { formatAmount } from '#lib/format/amount.ts'
import { formatUsd } from '#lib/format/usd.ts'
import { resolveMonadToken } from '#orders/autopilot/resolveMonadToken.ts'
import type { PortfolioToken } from '#portfolio/core/portfolio.ts'

import { useVaultT } from './texts.ts'
import type { AgentVault } from './useAgentVault.ts'

const HIDDEN = '••••'

interface Props {
  vault: AgentVault
  label: string
  /** On a card: a short address, and one token fewer. */
  brief?: boolean
  hidden?: boolean
}

export function VaultHoldings({
  vault: { address, status, holdings },
  label,
  brief = false,
  hidden = false,
}: Props) {
  const t = useVaultT()
  if (!address) return null
  // Undefined while loading, which differs from an empty list: the "empty" note needs a length of
  // exactly 0 and so doesn't flash up early.
  const held = holdings?.rows.filter(({ ui }) => ui > 0)
  // The native row is left out because MON has its own line, taken from the status.
  const tokens = (held ?? []).filter(({ token }) => token.address !== 'native').slice(0, brief ? 5 : 6)
  const shown = (text: string) => (hidden ? HIDDEN : text)
  return (
    <>
      <Rows>
        <CopyRow
          label={label}
          value={address}
          code
          copyLabel={t('vault.copy')}
          copy={(text) => copyText(text, t('vault.addrCopied'))}
        >
          <span title={address}>{brief ? shortAddress(address) : address}</span>
        </CopyRow>
      </Rows>
      <Facts
        pane
        facts={{
          [t('vault.total')]: holdings ? shown(formatUsd(holdings.totalUsd)) : '…',
          MON: status && shown(formatAmount(status.vaultMon)),
          ...Object.fromEntries(tokens.map(({ token, ui }) => [nameOf(token), shown(formatAmount(ui))])),
        }}
      />
      {held?.length === 0 && <p className="z-note">{t('vault.empty')}</p>}
    </>
  )
}

/** A stranger's token may call itself "USDC", and must not stand in for it. */
function nameOf({ address, symbol }: PortfolioToken): string {
  // The result is also a key in the facts object, where a second equal name would replace the
  // first. An unresolved "USDC" gets its short address added and so keeps a line of its own.
  return resolveMonadToken(address, null) ? symbol : `${symbol} · ${shortAddress(address)}`
}
