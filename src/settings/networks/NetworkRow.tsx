/*
 * Shows a network with its switch and, when opened, a field for a node of the person's own. What
 * is typed there stays local until the field is left; then `keep` checks it and hands it to the
 * store. The store answers with a chain number if the node serves another network, and that
 * refusal is shown in the field or, if the field is gone, as a toast.
 */
import { useEffect, useRef, useState } from 'react'

import { isNetworkEnabled } from '#app/settings/networks.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { Button } from '#app/ui/Button.tsx'
import { ChainIcon } from '#app/ui/ChainIcon.tsx'
import { Chevron } from '#app/ui/Chevron.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import { tellIfUnsaved, tellUnsaved } from '#app/ui/tellIfUnsaved.ts'
import { toast } from '#app/ui/toast.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { readServerUrl } from '#core/chains/secureUrl.ts'

import { AnnouncedNetwork } from './AnnouncedNetwork.tsx'
import { useNetworksT } from './texts.ts'

export function NetworkRow({ chain }: { chain: ChainDescriptor }) {
  const t = useNetworksT()
  const settings = useSettingsStore()
  const [open, setOpen] = useState(false)
  const { id, name, gasToken, testnet, unverified, userAdded } = chain
  // Holds the confirmed number itself, which the tag prints, and not just true or false.
  const confirmed = unverified && settings.chainIdOverrides[id]
  // While this holds the switch is left out, since such a network is enabled by confirming its
  // number.
  const announced = unverified && !confirmed
  const on = isNetworkEnabled(settings, chain)
  const node = settings.rpcOverrides[id]
  return (
    <div className="z-network">
      <div className="z-row">
        <ChainIcon chainId={id} size={32} />
        <button className="z-row__a" type="button" aria-expanded={open} onClick={() => setOpen(!open)}>
          <span className="z-name">
            {name} {testnet && <Tag>{t('net.testnet')}</Tag>}
            {announced && <Tag>{t('net.preLaunch')}</Tag>}
            {confirmed && <Tag>{t('net.chainVerified', { id: confirmed })}</Tag>}
          </span>
          <span className="z-sub">
            {gasToken.symbol}
            {node && ` · ${hostOf(node)}`} <Chevron open={open} className="inline" />
          </span>
        </button>
        {!announced && (
          <button
            className="z-switch"
            type="button"
            role="switch"
            aria-checked={on}
            aria-label={t('net.switchAria', { name })}
            onClick={() => void tellIfUnsaved(settings.setChainEnabled(id, !on))}
          />
        )}
      </div>
      {unverified && <AnnouncedNetwork chain={chain} confirmed={!announced} />}
      {open && (
        <div className="z-inset">
          <OwnNode chain={chain} />
          {userAdded && (
            <Button intent="ghost" onClick={() => void tellIfUnsaved(settings.removeNetwork(id))}>
              {t('net.remove')}
            </Button>
          )}
        </div>
      )}
    </div>
  )
}

function OwnNode({ chain: { id, name, rpcs } }: { chain: ChainDescriptor }) {
  const t = useNetworksT()
  // An empty string stands for no node of one's own, so it compares directly with an empty field.
  const stored = useSettingsStore((settings) => settings.rpcOverrides[id] ?? '')
  // Takes the stored node only at the first render; a later change in the store doesn't overwrite
  // what is being typed.
  const [typed, setTyped] = useState(stored)
  const [fault, setFault] = useState<string>()
  const isOpen = useRef(true)
  const keep = async () => {
    // Leaving an unchanged field does nothing. After a refusal the same text isn't sent again; an
    // edit clears the fault and allows a new try.
    if (typed === stored || fault) return
    // Blank text skips this check and goes on to the store, so that a field can be emptied.
    if (typed.trim() !== '' && !readServerUrl(typed)) return setFault(t('net.err.rpc'))
    try {
      const reported = await useSettingsStore.getState().setRpcOverride(id, typed)
      // Undefined means that the node wasn't refused.
      if (reported === undefined) return
      const refusal = t('net.own.otherNetwork', { reported, name })
      // The answer can arrive after the row was closed, when the field can no longer show it.
      if (isOpen.current) setFault(refusal)
      else toast(refusal, 'alert', REFUSAL_MS)
    } catch (error) {
      // Saving failed, so the field goes back to the value it had in the store.
      setTyped(stored)
      tellUnsaved(error)
    }
  }
  useEffect(() => {
    // Set again here because React's strict mode runs the cleanup once and then the effect anew,
    // which would leave it false.
    isOpen.current = true
    return () => void (isOpen.current = false)
  }, [])
  return (
    <TextField
      code
      label={t('net.rpcLabel')}
      placeholder={rpcs[0] ?? ''}
      value={typed}
      error={fault}
      onChange={(text) => {
        setFault(undefined)
        setTyped(text)
      }}
      onLeave={() => void keep()}
    />
  )
}

/**
 * May stand below its use, since it is read only when `keep` runs, after the module has loaded.
 */
const REFUSAL_MS = 8000

/**
 * Text that isn't a full URL is shown as it stands, because `new URL` would throw on it.
 */
const hostOf = (url: string) => (URL.canParse(url) ? new URL(url).host : url)
