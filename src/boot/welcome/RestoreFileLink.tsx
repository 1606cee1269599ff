import { useRef, useState } from 'react'

import { useWalletStore } from '#app/session/useWalletStore.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { useRun } from '#app/ui/useRun.ts'

import { errorSentence } from '#app/i18n/errorSentence.ts'
import { useWelcomeT } from './texts.ts'

/** Takes a backup file. Its wallet is then on this device, locked, and the file's password opens it. */
export function RestoreFileLink() {
  const t = useWelcomeT()
  const restoreVault = useWalletStore((wallet) => wallet.restoreVault)
  const chooser = useRef<HTMLInputElement>(null)
  const [error, setError] = useState<string>()
  const { busy, run } = useRun({
    onStart: () => setError(undefined),
    onError: (reason) => void errorSentence(reason, t('restore.invalid')).then(setError),
  })
  const restore = async (file: Blob) => {
    const { readBackupFile } = await import('#security/backup/backupFile.ts')
    await restoreVault(await readBackupFile(file))
  }
  return (
    <>
      <BigButton variant="ghost" icon="file" busy={busy} onClick={() => chooser.current?.click()}>
        {t('restore.button')}
      </BigButton>
      <input
        ref={chooser}
        type="file"
        accept="application/json"
        hidden
        aria-label={t('restore.button')}
        onChange={({ currentTarget }) => {
          const [file] = currentTarget.files ?? []
          // The same file can be chosen again after a failure.
          currentTarget.value = ''
          if (file) void run(() => restore(file))
        }}
      />
      {error && <Notice tone="bad">{error}</Notice>}
    </>
  )
}
