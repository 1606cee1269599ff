import { useQuery } from '@tanstack/react-query'

import { AddressBlock } from '#app/ui/AddressBlock.tsx'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Columns } from '#app/ui/Columns.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { OnceKnown } from '#app/ui/OnceKnown.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { starknetExplorerContract } from '#chains/starknet/starknetExplorer.ts'
import {
  isVerifiedStarknetToken,
  STARKNET_TOKENS,
  type StarknetToken,
} from '#core/chains/starknet/starknetTokens.ts'
import { formatAmount } from '#lib/format/amount.ts'
import { formatUsd } from '#lib/format/usd.ts'
import { CoinBalance } from '#otherchains/parts/CoinBalance.tsx'
import { ExplorerLink } from '#otherchains/parts/ExplorerLink.tsx'
import { GetCoinRows } from '#otherchains/parts/GetCoinRows.tsx'
import { useChainPartsT } from '#otherchains/parts/texts.ts'
import { whyNoSend } from '#otherchains/parts/whyNoSend.ts'
import { STRK as STRK_COIN } from '#swap/form/intentsCoins.ts'

import { StarknetMark } from './StarknetMark.tsx'
import { deployedQuery, holdingsQuery } from './starknetQueries.ts'
import { StarknetTokenSearch } from './StarknetTokenSearch.tsx'
import { useStarknetPanelT } from './texts.ts'

const { STRK } = STARKNET_TOKENS

interface StarknetHomeProps {
  address: string
  tokens: readonly StarknetToken[]
  onPick: (token: StarknetToken) => void
  onSend: (token: StarknetToken, raw: bigint) => void
  onClose: () => void
}

export function StarknetHome({ address, tokens, onPick, onSend, onClose }: StarknetHomeProps) {
  const t = useStarknetPanelT()
  const parts = useChainPartsT()
  const holdings = useQuery(holdingsQuery(address, tokens))
  const deployed = useQuery(deployedQuery(address))
  const heldOf = (token: StarknetToken) => {
    const held = holdings.data?.find((one) => one.token.address === token.address)
    const isPriced = held?.price !== undefined && isVerifiedStarknetToken(token)
    return { ...held, usd: isPriced ? held.amount * (held.price ?? 0) : undefined }
  }
  const strk = heldOf(STRK)
  return (
    <Panel label="Starknet" onClose={onClose}>
      <StarknetBar onClose={onClose} />
      <OnceKnown isKnown={!deployed.isPending}>
        <Columns>
          <div className="z-group">
            <CoinBalance
              symbol="STRK"
              amount={strk.amount}
              usd={strk.usd}
              silent={holdings.isError && 'Starknet'}
            >
              {deployed.data === false && <Notice icon="info">{t('inactive')}</Notice>}
            </CoinBalance>
            <AddressBlock
              label={parts('address', { network: 'Starknet' })}
              address={address}
              note={t('addressNote')}
              oneOfMany
            />
            <ExplorerLink href={starknetExplorerContract(address)} />
          </div>
          <div className="z-group">
            <GetCoinRows coin={STRK_COIN} />
            <StarknetTokenSearch onPick={onPick} />
            <Section title={parts('tokens')}>
              <Rows>
                {tokens.map((token) => {
                  const { amount, usd, token: read = token } = heldOf(token)
                  return (
                    <Row
                      key={token.address}
                      mark={<StarknetMark token={token} />}
                      name={
                        <>
                          {token.symbol}{' '}
                          {!isVerifiedStarknetToken(token) && (
                            <Tag tone="wait">{parts('tok.unverified')}</Tag>
                          )}
                        </>
                      }
                      note={token.name}
                      value={formatAmount(amount, 6)}
                      under={usd === undefined ? undefined : formatUsd(usd)}
                      onClick={() => onPick(read)}
                    />
                  )
                })}
              </Rows>
            </Section>
          </div>
        </Columns>
      </OnceKnown>
      <Footer stays>
        <BigButton
          disabled={!strk.raw}
          missing={whyNoSend(STRK.symbol, strk.raw ?? (holdings.isError ? null : undefined))}
          onClick={() => onSend(STRK, strk.raw ?? 0n)}
        >
          {parts('send', STRK_COIN.token)}
        </BigButton>
      </Footer>
    </Panel>
  )
}

export function StarknetBar({ onClose }: { onClose: () => void }) {
  const t = useStarknetPanelT()
  return (
    <PanelBar
      mark={<StarknetMark token={STRK} size={44} />}
      title="Starknet"
      note={t('sub')}
      onClose={onClose}
    />
  )
}
