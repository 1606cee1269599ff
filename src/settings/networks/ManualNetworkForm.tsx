/*
 * Adds a network from facts typed by hand. The text is checked first, then the first node is asked
 * for its number, and only if both agree is the network stored. A failure shows one error and
 * leaves the typed text for correction.
 */
import { useState } from 'react'

import { useSettingsStore } from '#app/settings/settings.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import { useRun } from '#app/ui/useRun.ts'
import { verifyRpc } from '#chains/rpcCheck.ts'

import { useNetworksT } from './texts.ts'
import { MANUAL_FIELDS, type ManualNetwork, readManualNetwork, userNetwork } from './userNetwork.ts'

/**
 * Every field starts as a string, so the inputs are controlled from the first render.
 */
const EMPTY: ManualNetwork = { name: '', chainId: '', symbol: '', rpc: '', explorer: '' }

export function ManualNetworkForm() {
  const t = useNetworksT()
  const [typed, setTyped] = useState(EMPTY)
  const [error, setError] = useState<string>()
  const { busy, run } = useRun({
    onStart: () => setError(undefined),
    onError: () => setError(t('net.search.failed')),
  })
  const add = async () => {
    const facts = readManualNetwork(typed)
    // A string instead of facts names the problem and completes the key of its message.
    if (typeof facts === 'string') return setError(t(`net.err.${facts}`))
    // A node of another network would show balances that aren't there, and take payments that never arrive.
    const check = await verifyRpc(facts.rpcs[0] ?? '', facts.chainId)
    if (!check.ok) {
      // Without a reported number the node counts as silent. Otherwise the message names both
      // numbers, for instance 1 reported where 8453 was typed.
      const { reportedChainId: reported } = check
      return setError(
        reported === undefined
          ? t('net.err.silent')
          : t('net.err.otherNetwork', { reported, chainId: facts.chainId }),
      )
    }
    // If storing fails, the error handler of `useRun` reports it and the form isn't emptied.
    await useSettingsStore.getState().addNetwork(userNetwork(facts, check.multicall3))
    setTyped(EMPTY)
  }
  return (
    <Pane>
      {MANUAL_FIELDS.map((field) => (
        <TextField
          key={field}
          hideLabel
          label={t(`net.ph.${field}`)}
          placeholder={t(`net.ph.${field}`)}
          code={field === 'rpc' || field === 'explorer'}
          {...(field === 'chainId' && { inputMode: 'numeric' })}
          value={typed[field]}
          onChange={(text) => setTyped({ ...typed, [field]: text })}
        />
      ))}
      {error && <Notice tone="bad">{error}</Notice>}
      <BigButton variant="ghost" busy={busy} onClick={() => void run(add)}>
        {busy ? t('net.verifying') : t('net.add')}
      </BigButton>
    </Pane>
  )
}
