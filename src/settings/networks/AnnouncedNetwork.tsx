/*
 * Asks the nodes of an announced network which number they serve, then stores that number and
 * switches the network on. The caller learns of it through the settings store and passes
 * `confirmed` back, which takes the button away.
 */
import { useState } from 'react'

import { useSettingsStore } from '#app/settings/settings.ts'
import { Button } from '#app/ui/Button.tsx'
import { useRun } from '#app/ui/useRun.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'

import { confirmNetwork } from './confirmNetwork.ts'
import { useNetworksT } from './texts.ts'

/** A network whose number was announced and not yet seen: it can be used once one of its nodes has answered. */
export function AnnouncedNetwork({ chain, confirmed }: { chain: ChainDescriptor; confirmed: boolean }) {
  const t = useNetworksT()
  const { id, name, chainId = '', launchesOn: date } = chain
  // Shown outside the unconfirmed part, so the good news stays readable after the button is gone.
  const [said, say] = useState<string>()
  const { busy, run } = useRun({
    onStart: () => say(undefined),
    onError: () => say(t('net.search.failed')),
  })
  const confirm = async () => {
    const settings = useSettingsStore.getState()
    const found = await confirmNetwork(chain, settings.rpcOverrides[id])
    // No answer is a plain result, not an error: nothing is stored and the button can be pressed
    // again.
    if (!found) return say(date ? t('net.noAnswerLaunch', { name, date }) : t('net.noAnswer', { name }))
    // The number goes first. If storing it fails, the network isn't enabled without one.
    await settings.setChainIdOverride(id, found.id)
    await settings.setChainEnabled(id, true)
    // A number other than the announced one is accepted too, and the message then names both.
    say(
      found.id === chainId
        ? t('net.verifiedOn', { ...found, name })
        : t('net.verifiedOther', { ...found, announced: chainId }),
    )
  }
  return (
    <div className="z-inset">
      {!confirmed && (
        <>
          <p className="z-note">
            {date ? t('net.notOpenLaunch', { date, chainId }) : t('net.notOpen', { chainId })}
          </p>
          <Button intent="ghost" busy={busy} onClick={() => void run(confirm)}>
            {busy ? t('net.verifying') : t('net.verifyEnable')}
          </Button>
        </>
      )}
      {said && <p className="z-note">{said}</p>}
    </div>
  )
}
