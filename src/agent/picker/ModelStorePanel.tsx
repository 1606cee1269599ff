import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { Button } from '#app/ui/Button.tsx'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { Notice } from '#app/ui/Notice.tsx'

import { clearModelStore, formatBytes, type ModelStoreReport, readModelStore } from './modelStore.ts'
import { usePickerT } from './texts.ts'

export function ModelStorePanel({ onCleared }: { onCleared: () => void }) {
  const t = usePickerT()
  const store = useQuery({
    queryKey: ['model-store'],
    queryFn: readModelStore,
    gcTime: 0,
    retry: false,
    networkMode: 'always',
  })
  const [step, setStep] = useState<'rest' | 'asking' | 'clearing'>('rest')
  const [freed, setFreed] = useState<number>()
  const clear = async () => {
    setStep('clearing')
    const bytes = await clearModelStore()
    onCleared()
    await store.refetch()
    setFreed(bytes)
    setStep('rest')
  }
  const bytes = store.data?.modelBytes ?? 0
  const size = formatBytes(bytes)
  const clearing = step === 'clearing'
  return (
    <div className="z-stack">
      <div className="z-bar agent-store">
        <div>
          {store.isPending && <p className="z-note">{t('tab.store.checking')}</p>}
          {store.error && (
            <Notice tone="bad">{t('tab.store.readError', { msg: humanizeError(store.error) })}</Notice>
          )}
          {store.data && <StoreReport {...store.data} />}
        </div>
        {step === 'rest' && (
          <Button intent="plain" icon="trash" onClick={() => setStep('asking')}>
            {t('tab.store.clear')}
          </Button>
        )}
      </div>
      {step !== 'rest' && (
        <>
          <p className="z-text">
            {bytes > 0 ? t('tab.store.confirmSize', { size }) : t('tab.store.confirm')}
          </p>
          <div className="z-pair">
            <Button intent="ghost" disabled={clearing} onClick={() => setStep('rest')}>
              {t('tab.store.cancel')}
            </Button>
            <Button intent="bad" disabled={clearing} onClick={() => void clear()}>
              {t(clearing ? 'tab.store.clearing' : 'tab.store.delete')}
            </Button>
          </div>
        </>
      )}
      {freed !== undefined && bytes === 0 && (
        <Notice tone="good">
          {freed > 0 ? t('tab.store.clearedFreed', { size: formatBytes(freed) }) : t('tab.store.cleared')}{' '}
          <LinkButton onClick={() => location.reload()}>{t('tab.store.reload')}</LinkButton>
        </Notice>
      )}
    </div>
  )
}

function StoreReport({ models, modelBytes, usageBytes, quotaBytes }: ModelStoreReport) {
  const t = usePickerT()
  const used = formatBytes(usageBytes ?? 0)
  return (
    <>
      <p className="z-note">
        {modelBytes > 0 ? t('tab.store.downloaded', { size: formatBytes(modelBytes) }) : t('tab.store.none')}
      </p>
      {models.map(({ url, label, bytes, valid }) => (
        <p key={url} className="z-note">
          · {label} — {formatBytes(bytes)}
          {!valid && ` · ${t('tab.store.incomplete')}`}
        </p>
      ))}
      {models.some(({ valid }) => !valid) && <Notice tone="wait">{t('tab.store.brokenHint')}</Notice>}
      {usageBytes !== undefined && (
        <p className="z-note">
          {quotaBytes
            ? t('tab.store.usageOf', { used, quota: formatBytes(quotaBytes) })
            : t('tab.store.usage', { used })}
        </p>
      )}
    </>
  )
}
