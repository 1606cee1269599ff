// What the person compares between the two screens.

import { Pane } from '#app/ui/Pane.tsx'
import { shortAddress } from '#lib/format/address.ts'

export function PairCode({ code }: { code: string }) {
  return (
    <p className="z-title">
      <code className="z-mono">{code.match(/.{4}/g)?.join(' ')}</code>
    </p>
  )
}

export function PairFingerprint({ address, words }: { address: string; words: readonly string[] }) {
  return (
    <Pane>
      <p className="z-note z-mono">{shortAddress(address) || '—'}</p>
      <p className="z-head" lang="en">
        {words.join(' · ')}
      </p>
    </Pane>
  )
}
