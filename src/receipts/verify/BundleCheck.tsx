import { useState } from 'react'

import { Facts } from '#app/ui/Facts.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { shortAddress } from '#lib/format/address.ts'
import type { ReceiptProofBundle } from '#receipts/proofs/core/proofBundle.ts'
import { byNonce } from '#receipts/proofs/checkBundleChain.ts'
import { verifyProofBundle } from '#receipts/proofs/verifyProofBundle.ts'
import { receiptTime } from '#receipts/receiptFacts.ts'

import { CheckLine } from './CheckLine.tsx'
import { useVerifyT } from './texts.ts'
import { useLookUp } from './useLookUp.ts'

export function BundleCheck({ bundle }: { bundle: ReceiptProofBundle }) {
  const t = useVerifyT()
  const [doing, setDoing] = useState(t('verify.readingBundle'))
  const { found, problem } = useLookUp(() => verifyProofBundle(bundle, setDoing))
  if (problem)
    return (
      <Pane>
        <CheckLine is="bad">{problem}</CheckLine>
      </Pane>
    )
  if (!found)
    return (
      <Pane>
        <CheckLine is="open">{doing}</CheckLine>
      </Pane>
    )
  const { check, verified, ok } = found
  if (!check.ok)
    return (
      <Pane>
        <CheckLine is="bad">{check.reason}</CheckLine>
      </Pane>
    )

  const { signer, from, to, count, counts, head } = check
  const failed = byNonce(bundle.proofs).filter((_, at) => !verified[at])
  const list = failed.map(({ claim }) => `#${claim.nonce}`).join(', ')
  return (
    <>
      <Pane>
        <CheckLine is="good">{t('verify.run', { from, to, count, signer: shortAddress(signer) })}</CheckLine>
        {ok ? (
          <CheckLine is="good">{t('verify.proofsOk', { n: verified.length, total: count })}</CheckLine>
        ) : (
          <CheckLine is="bad">
            {t(failed.length === 1 ? 'verify.proofFail.one' : 'verify.proofFail.other', { list })}
          </CheckLine>
        )}
      </Pane>
      {ok && (
        <>
          <Facts
            pane
            facts={{
              [t('verify.row.signer')]: <span className="z-mono">{signer}</span>,
              [t('verify.row.receipts')]: `#${from} – #${to} (${count})`,
              [t('verify.row.decisions')]: t('verify.decisionCounts', counts),
              [t('verify.row.head')]: <span className="z-mono">{head}</span>,
              [t('verify.row.circuit')]: t('verify.circuitKey', {
                circuit: bundle.circuit,
                key: bundle.vkHash.slice(0, 18),
              }),
              [t('verify.row.made')]: receiptTime(bundle.madeAt),
            }}
          />
          <p className="z-note">{t('verify.bundleProves')}</p>
        </>
      )}
    </>
  )
}
