import { useEffect, useRef, useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { extensionApprovalId, extensionRuntime } from '#app/session/platform/extensionRuntime.ts'
import { noteActivity, useWalletStore } from '#app/session/useWalletStore.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { Logo } from '#app/ui/Logo.tsx'
import { PageShell } from '#app/ui/PageShell.tsx'
import { PageLook } from '#app/ui/skins/PageLook.tsx'
import { Title } from '#app/ui/Title.tsx'
import { Toaster } from '#app/ui/Toaster.tsx'
import { type ExtApprovalRequest, isExtConnect } from '#extension/messages.ts'
import { tellBackground } from '#extension/tellBackground.ts'
import { DappApproval } from '#guard/screens/DappApproval.tsx'
import { useDappT } from '#guard/screens/texts.ts'

import { askThePerson } from './askThePerson.ts'
import { ExtUnlockScreen } from './ExtUnlockScreen.tsx'
import { useExtT } from './texts.ts'

export function ExtensionApproval() {
  return (
    <>
      <PageLook />
      <Approval id={extensionApprovalId() ?? ''} />
      <Toaster />
    </>
  )
}

function Approval({ id }: { id: string }) {
  const t = useExtT()
  const common = useCommonT()
  const dappT = useDappT()
  const request = useRequest(id)
  const { booted, status } = useWalletStore()
  const hasSettings = useSettingsStore(({ loaded }) => loaded)
  const isOpen = booted && hasSettings && status === 'unlocked'

  // Once: the request stays on the sheet while the wallet locks and opens again.
  const isAsked = useRef(false)
  useEffect(() => {
    if (!request || !isOpen || isAsked.current) return
    isAsked.current = true
    void askThePerson(id, request).then(() => window.close())
  }, [id, request, isOpen])

  const reject = () =>
    void tellBackground({ type: 'zelvar-reject', id })
      .catch(() => undefined)
      .then(() => window.close())

  if (request === undefined) return <PageShell centered>{common('common.loading')}</PageShell>
  if (!request) return <DeadEnd text={t('ext.expired')} button={common('act.close')} onClick={reject} />
  if (!booted || !hasSettings || status === 'uninitialized') {
    const text = t(booted && hasSettings ? 'ext.noAccount' : 'ext.settingsUnreadableHere')
    return <DeadEnd text={text} button={dappT('shared.reject')} onClick={reject} />
  }
  return (
    <>
      <title>{`${t(titleOf(request))} · ZELVAR`}</title>
      {isOpen ? <DappApproval /> : <ExtUnlockScreen origin={request.origin} onReject={reject} />}
    </>
  )
}

function titleOf({ method }: ExtApprovalRequest) {
  if (isExtConnect(method)) return 'ext.title.connect'
  return /^(?:eth|sol)_.*Transactions?$/.test(method) ? 'ext.title.tx' : 'ext.title.sign'
}

/** Starts the wallet without renewing its kept unlock. `undefined` until all is read; `null` when nothing waits. */
function useRequest(id: string) {
  const [request, setRequest] = useState<ExtApprovalRequest | null>()
  useEffect(() => {
    void Promise.allSettled([
      extensionRuntime()?.sendMessage({ type: 'zelvar-get-approval', id }),
      useWalletStore.getState().boot({ extendSession: false }),
      useSettingsStore.getState().load(),
    ]).then(([reply]) =>
      setRequest((reply.status === 'fulfilled' && (reply.value as ExtApprovalRequest | undefined)) || null),
    )
    addEventListener('pointerdown', noteActivity)
    addEventListener('keydown', noteActivity)
    return () => {
      removeEventListener('pointerdown', noteActivity)
      removeEventListener('keydown', noteActivity)
    }
  }, [id])
  return request
}

function DeadEnd({ text, button, onClick }: { text: string; button: string; onClick: () => void }) {
  return (
    <PageShell narrow>
      <Logo size={56} />
      <Title text={text}>ZELVAR</Title>
      <Footer>
        <BigButton variant="ghost" onClick={onClick}>
          {button}
        </BigButton>
      </Footer>
    </PageShell>
  )
}
