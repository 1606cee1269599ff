import { expect, test } from 'vitest'

import { speaksAsUs } from './speaksAsUs.ts'

test.each([
  'ZELVAR',
  '@zelvar_support',
  'Zelvar Notice',
  'myzelvarwallet',
  'The official ZelvarTeam',
  'Z E L V A R',
  'zel-var.help',
  'ZeIvar',
  'Ze\u200blvar',
  'Z\u0435lv\u0430r',
  '\u0396\u0395LV\u0391R',
  'Z\u00e9lv\u00e4r',
  '\u13c3\u13ac\u13de\u13d9\u13aa\u13d2',
  'z3|v4r',
  'ZELV\u039bR',
  'ZELV\u0394R',
  '@zeivar_support',
  '\u{1f169}\u{1f154}\u{1f15b}\u{1f165}\u{1f150}\u{1f161}',
  '\uff3a\uff25\uff2c\uff36\uff21\uff32',
])('%s speaks for the wallet', (text) => expect(speaksAsUs(text)).toBe(true))

test.each([
  'Hazel Vargas',
  '@hazel_vardy',
  'hazelvargas92',
  'Itzel Varela',
  'Suze & Ivar',
  'Z\u00e9 Ivar',
  'Elvar',
  'Elvira',
  'Zel\u0142a Varga',
  '\u30bc\u30eb\u30d0',
  '',
])('"%s" speaks for nobody but themselves', (text) => expect(speaksAsUs(text)).toBe(false))
