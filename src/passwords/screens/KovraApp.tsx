import './kovra.css'

import { type ReactNode, useEffect, useState, useSyncExternalStore } from 'react'

import type { KovraOptions } from '#passwords/session/Device.ts'
import { KovraController } from '#passwords/session/KovraController.ts'
import type { KovraPlatform } from '#passwords/session/KovraPlatform.ts'
import { useUpdateCheck } from '#passwords/session/updates/useUpdateCheck.ts'

import { LockedSide } from './access/LockedSide.tsx'
import { KovraContext } from './KovraContext.ts'
import { Spinner } from './parts/Spinner.tsx'
import { HostBanners } from './shell/HostBanners.tsx'
import { SelfPayDialog } from './shell/SelfPayDialog.tsx'
import { UnlockedShell } from './shell/UnlockedShell.tsx'
import { VaultControls } from './shell/VaultControls.tsx'
import { useKovraT } from './texts.ts'

/** Kovra's screens on any host. When they go away, the vault locks. */
export function KovraApp({
  platform,
  options,
  bar,
  onUpdate,
}: {
  platform: KovraPlatform
  options?: KovraOptions
  /** The host's top bar, which takes the controls of an open vault. */
  bar: (actions?: ReactNode) => ReactNode
  /** Reloads into a newer build that is ready. */
  onUpdate?: () => void
}) {
  const t = useKovraT()
  const [controller] = useState(() => new KovraController(platform, options))
  const state = useSyncExternalStore(controller.subscribe, controller.getState)
  const updates = useUpdateCheck(platform, options?.fetchFn)
  useEffect(() => {
    void controller.start()
    return () => controller.stop()
  }, [controller])

  const { phase, selfPay } = state
  const touch = () => controller.touch()
  return (
    <KovraContext value={{ controller, state, platform, updates }}>
      <div className="kovra-root" onPointerDownCapture={touch} onKeyDownCapture={touch}>
        {bar(phase === 'unlocked' ? <VaultControls /> : undefined)}
        <HostBanners onUpdate={onUpdate} />
        {phase === 'loading' ? (
          <Spinner label={t('opening')} />
        ) : phase === 'unlocked' ? (
          <UnlockedShell />
        ) : (
          <LockedSide />
        )}
        {selfPay && <SelfPayDialog {...selfPay} />}
      </div>
    </KovraContext>
  )
}
