import { beforeAll, expect, test } from 'vitest'

import { useLocaleStore } from '#app/i18n/defineDictionary.ts'
import { nadFunConcentrationFlags } from '#portfolio/launchpads/core/nadFunConcentration.ts'

import { scanFlagText } from './scanFlagText.ts'

beforeAll(() => useLocaleStore.setState({ locale: 'ja' }))

test.each([
  ['Only 1 holder', '保有者は1人だけ'],
  ['1\u202f234 holders', '保有者1\u202f234人'],
  ['Liquidity $52,000', '流動性 $52,000'],
  ['Thin curve liquidity ($12)', 'カーブの流動性が少ない（$12）'],
  ['Many holders', 'Many holders'],
])('“%s” reads “%s”', (label, text) => expect(scanFlagText(label)).toBe(text))

test.each([0.1, 0.3, 0.9])('every flag about holders with %d of the supply is translated', (share) => {
  const shares = { topShare: share, top10Share: share, creatorShare: share }
  const labels = nadFunConcentrationFlags({ ...shares, holderCount: 800, sampled: 10 }).map(
    ({ label }) => label,
  )
  expect(labels.filter((label) => scanFlagText(label) === label)).toEqual([])
})
