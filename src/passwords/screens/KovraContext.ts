/*
 * Hands the controller, its current state, the platform and the update check to the components
 * below KovraApp, which read them with useKovra.
 */
import { createContext, useContext } from 'react'

import { KovraController } from '#passwords/session/KovraController.ts'
import type { KovraPlatform } from '#passwords/session/KovraPlatform.ts'
import type { KovraState } from '#passwords/session/KovraState.ts'
import type { UpdateCheck } from '#passwords/session/updates/useUpdateCheck.ts'

interface Kovra {
  readonly controller: KovraController
  readonly state: KovraState
  readonly platform: KovraPlatform
  readonly updates: UpdateCheck
}

/**
 * With undefined as the default, useKovra can tell a missing provider and throw at once.
 */
export const KovraContext = createContext<Kovra | undefined>(undefined)

export function useKovra(): Kovra {
  const kovra = useContext(KovraContext)
  if (!kovra) throw new Error('Kovra components must be inside <KovraApp>')
  return kovra
}
