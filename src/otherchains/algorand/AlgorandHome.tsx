/*
 * Shows one Algorand address of an account: its balance, tokens, activity and the actions it
 * allows. The account and the chosen address type give the address, the address gives the
 * holdings, and the rest of the screen is derived from those. Choices are not carried out here but
 * handed up, as a task to run or the id of a token to show. An address that was rekeyed shows a
 * warning in place of its receive block, and loses the opt-in offer and the footer with Send and
 * Swap.
 */
import { useCommonT } from '#app/i18n/common.ts'
import { AddressBlock } from '#app/ui/AddressBlock.tsx'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Columns } from '#app/ui/Columns.tsx'
import { Ghost } from '#app/ui/Ghost.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { OnceKnown } from '#app/ui/OnceKnown.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import { ALGO, algorandSpendable } from '#chains/algorand/algorandAccount.ts'
import { ALGORAND_USDC_ID } from '#chains/algorand/algorandAssets.ts'
import { algorandExplorerAccount } from '#chains/algorand/algorandClient.ts'
import type { AlgorandHolding } from '#chains/algorand/getAlgorandHoldings.ts'
import { algorandAddressOf } from '#chains/algorandType.ts'
import { canSwapWithin } from '#config/deployment/canSwapWithin.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { shortAddress } from '#lib/format/address.ts'
import { formatAmount } from '#lib/format/amount.ts'
import { CoinBalance } from '#otherchains/parts/CoinBalance.tsx'
import { ExplorerLink } from '#otherchains/parts/ExplorerLink.tsx'
import { figureOf } from '#otherchains/parts/sumOf.ts'
import { useChainPartsT } from '#otherchains/parts/texts.ts'
import { VerificationBadge } from '#otherchains/parts/VerificationBadge.tsx'
import { whyNoSend } from '#otherchains/parts/whyNoSend.ts'
import { times } from '#portfolio/core/times.ts'

import { AlgoMark } from './AlgoMark.tsx'
import { AlgorandActivity } from './AlgorandActivity.tsx'
import type { AlgorandOwner } from './AlgorandOwner.ts'
import { useAlgoPrice, useAlgorandHoldings } from './algorandQueries.ts'
import type { Task } from './AlgorandTask.tsx'
import { AlgorandTypeChooser } from './AlgorandTypeChooser.tsx'
import { ALGO_TOKEN, heldAlgoToken, popularAlgoToken } from './algoToken.ts'
import { OptInButton } from './OptInButton.tsx'
import { useAlgorandT } from './texts.ts'

interface AlgorandHomeProps extends AlgorandOwner {
  onTask: (task: Task) => void
  /**
   * The id is that of the asset, and 0n stands for ALGO itself.
   */
  onToken: (id: bigint) => void
  onClose: () => void
}

/**
 * Can be missing from the popular tokens as far as its type goes, which is why the opt-in button
 * checks it before use.
 */
const USDC = popularAlgoToken(ALGORAND_USDC_ID)

/**
 * Draws the frame at once and leaves everything that depends on the address to AddressCard. The
 * address is worked out on each render, so choosing another type above the balance leads to other
 * holdings.
 */
export function AlgorandHome({ onClose, ...props }: AlgorandHomeProps) {
  const t = useAlgorandT()
  return (
    <Panel label="Algorand" onClose={onClose}>
      <PanelBar
        mark={<AlgoMark token={ALGO_TOKEN} size={44} />}
        title="Algorand"
        note={t('sub')}
        onClose={onClose}
      />
      <AddressCard {...props} address={algorandAddressOf(props.account, props.accountType)} />
    </Panel>
  )
}

/**
 * Keeps three states apart: still loading, failed, and known. A balance that could not be read
 * must not look like an empty one, so the amount stays null and the reason under Send differs.
 */
function AddressCard({
  address,
  onTask,
  onToken,
  ...owner
}: Omit<AlgorandHomeProps, 'onClose'> & { address: string }) {
  const t = useAlgorandT()
  const parts = useChainPartsT()
  const common = useCommonT()
  const holdings = useAlgorandHoldings(address)
  const price = useAlgoPrice(owner.account)
  // The empty lists let the rows render before the first answer and after a failure. Only "own"
  // tells whether the account is known.
  const { account: own, assets = [], unread = [] } = holdings.data ?? {}
  // Null means unknown and is passed on as it is: the dollar value becomes null with it instead of
  // 0.
  const amount = own ? displayNumber(own.amount, ALGO.decimals) : null
  // What can leave the address, which is less than the balance because Algorand locks a minimum:
  // with 100000 microALGO, all of it locked, this is 0n. It is also 0n while the account is
  // unknown, which keeps Send disabled, and it goes into the send task as the most that can be
  // sent.
  const available = own ? algorandSpendable(own, 0n) : 0n
  // Undefined stands for still loading and null for a failed read. Known data comes first, so a
  // refresh that fails does not hide the figure from an earlier one.
  const missing = whyNoSend(ALGO.symbol, own ? available : holdings.isError ? null : undefined)
  // Nothing can leave it any more, and nothing should come.
  const rekeyedTo = own?.authAddr
  // An Algorand address can receive an asset only after opting in to it, hence the offer. It stays
  // away until the account is known, so that nobody is asked to pay for an opt-in they already
  // have.
  const lacksUsdc = own && !rekeyedTo && !own.holdings.some(({ assetId }) => assetId === ALGORAND_USDC_ID)
  // The opt-in button is keyed by address, so a change of type starts it afresh and no state of
  // the other address carries over. The balance names Algorand as silent also when only some
  // assets could not be read, since the list is then incomplete. The token list waits for the
  // query to settle, not to succeed: after a failure the ALGO row is there with an unknown amount.
  return (
    <>
      <Columns>
        <div className="z-group">
          <AlgorandTypeChooser {...owner} />
          {rekeyedTo && <WarningBox tone="bad">{t('rekeyed', { addr: shortAddress(rekeyedTo) })}</WarningBox>}
          <CoinBalance
            symbol="ALGO"
            amount={amount}
            usd={amount === null ? null : times(amount, price)}
            silent={(holdings.isError || unread.length > 0) && 'Algorand'}
          >
            {(own || holdings.isPending) && (
              <p className="z-note">
                {own ? (
                  t('available', {
                    amount: figureOf(available, ALGO),
                    locked: figureOf(own.minBalance, ALGO),
                  })
                ) : (
                  <Ghost width={16} />
                )}
              </p>
            )}
          </CoinBalance>
          {!rekeyedTo && (
            <AddressBlock
              label={parts('address', { network: 'Algorand' })}
              address={address}
              note={t('addressNote')}
              oneOfMany
            />
          )}
        </div>
        <div className="z-group">
          <OnceKnown isKnown={!holdings.isPending}>
            {lacksUsdc && USDC && <OptInButton key={address} {...owner} token={USDC} own={own} />}
            <Section title={parts('tokens')}>
              <Rows>
                <Row
                  mark={<AlgoMark token={ALGO_TOKEN} />}
                  name="ALGO"
                  note="Algorand"
                  value={formatAmount(amount, 6)}
                  onClick={() => onToken(0n)}
                />
                {assets.map((asset) => (
                  <AssetRow key={asset.assetId} asset={asset} onClick={() => onToken(asset.assetId)} />
                ))}
              </Rows>
            </Section>
            <AlgorandActivity address={address} held={assets.map(heldAlgoToken)} />
            <ExplorerLink href={algorandExplorerAccount(address)} />
            <p className="z-note">
              {t(owner.accountType === 'classic' ? 'type.classicNote' : 'type.peraNote')}
            </p>
          </OnceKnown>
        </div>
      </Columns>
      {!rekeyedTo && (
        <Footer stays>
          <div className="z-pair">
            <BigButton
              disabled={available === 0n}
              onClick={() => onTask({ is: 'send', token: ALGO_TOKEN, maxRaw: available })}
            >
              {parts('send', ALGO)}
            </BigButton>
            {canSwapWithin('algorand') && (
              <BigButton
                variant="ghost"
                onClick={() => onTask({ is: 'swap', from: 0n, to: ALGORAND_USDC_ID })}
              >
                {common('act.swap')}
              </BigButton>
            )}
          </div>
          {missing && <p className="z-note z-center">{missing}</p>}
        </Footer>
      )}
    </>
  )
}

/**
 * One held asset. The warning sign shows for every risk level except "ok", and the figure uses the
 * asset's own decimals to turn raw units into an amount.
 */
function AssetRow({ asset, onClick }: { asset: AlgorandHolding; onClick: () => void }) {
  const token = heldAlgoToken(asset)
  return (
    <Row
      mark={<AlgoMark token={token} />}
      name={
        <>
          {token.symbol} {asset.risk.level !== 'ok' && '⚠'}{' '}
          <VerificationBadge verification={token.verification} />
        </>
      }
      note={token.name}
      value={figureOf(asset.raw, token)}
      onClick={onClick}
    />
  )
}
