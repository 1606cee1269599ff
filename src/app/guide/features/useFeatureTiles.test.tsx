import { renderHook } from '@testing-library/react'
import { expect, onTestFinished, test } from 'vitest'

import { PanelsContext } from '#app/navigation/usePanels.ts'
import { market } from '#config/deployment/market.ts'

import { useFeatureTiles } from './useFeatureTiles.tsx'

const panels = { has: (id: string) => id === 'swap', open: () => undefined, close: () => undefined }
const idsOfTiles = () =>
  renderHook(useFeatureTiles, {
    wrapper: ({ children }) => <PanelsContext value={panels}>{children}</PanelsContext>,
  }).result.current.map(({ id }) => id)

test("the wallet's own coin has a tile only where the coin has an address", () => {
  expect(idsOfTiles()).toEqual(['zelvar', 'swap'])
  const { zelvarToken } = market
  onTestFinished(() => void (market.zelvarToken = zelvarToken))
  market.zelvarToken = ''
  expect(idsOfTiles()).toEqual(['swap'])
})
