import { useState } from 'react'

import { useKovra } from '#passwords/screens/KovraContext.ts'
import { pressOnEnter } from '#passwords/screens/parts/pressOnEnter.ts'

import { RecoverScreen } from './RecoverScreen.tsx'
import { SetupScreen } from './SetupScreen.tsx'
import { UnlockScreen } from './UnlockScreen.tsx'
import { WelcomeScreen } from './WelcomeScreen.tsx'

/** Mounted anew after every unlock, so a lock leads to the unlock screen and not to the one that opened the vault. */
export function LockedSide() {
  const isLocked = useKovra().state.phase === 'locked'
  const [route, setRoute] = useState<'home' | 'create' | 'recover'>('home')
  const home = () => setRoute('home')
  const onRecover = () => setRoute('recover')
  const screen = () => {
    if (route === 'recover') return <RecoverScreen replacing={isLocked} onCancel={home} />
    if (isLocked) return <UnlockScreen onRecover={onRecover} />
    if (route === 'create') return <SetupScreen onCancel={home} />
    return <WelcomeScreen onCreate={() => setRoute('create')} onRecover={onRecover} />
  }
  return (
    <div className="kovra-page kovra-page--alone" onKeyDown={pressOnEnter}>
      {screen()}
    </div>
  )
}
