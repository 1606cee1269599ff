import type { ComponentType } from 'react'

import { Coins } from './Coins.tsx'
import { Controls } from './Controls.tsx'
import { Flow } from './Flow.tsx'
import { Home } from './Home.tsx'
import { Receive } from './Receive.tsx'
import { Secrets } from './Secrets.tsx'
import { Welcome } from './Welcome.tsx'

export const boards: readonly { id: string; Board: ComponentType }[] = [
  { id: 'welcome', Board: Welcome },
  { id: 'home', Board: Home },
  { id: 'receive', Board: Receive },
  { id: 'secrets', Board: Secrets },
  { id: 'flow', Board: Flow },
  { id: 'coins', Board: Coins },
  { id: 'controls', Board: Controls },
]
