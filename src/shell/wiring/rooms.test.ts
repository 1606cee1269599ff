import { afterEach, expect, test } from 'vitest'

import type { PanelId } from '#app/navigation/PanelId.ts'
import { build } from '#config/deployment/profile.ts'

import { canOpen, hasPanel } from './rooms.ts'

const buildWith = (VITE_BACKEND_PATHS?: string) => Object.assign(build, { VITE_BACKEND_PATHS })

afterEach(() => buildWith())

const NEEDING: readonly PanelId[] = [
  'loop',
  'limits',
  'buycard',
  'intents',
  'bridgein',
  'pqtransfer',
  'privacy',
]

test('a host offers what its paths can serve, and never hides money that is at work', () => {
  expect(NEEDING.filter(hasPanel)).toEqual(NEEDING)
  buildWith('/watch')
  expect(NEEDING.filter(hasPanel)).toEqual(['limits'])
  expect(canOpen('loop')).toBe(true)
  expect(['send', 'swap', 'monero', 'orders'].every((id) => hasPanel(id as PanelId))).toBe(true)
})
