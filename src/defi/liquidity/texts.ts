import { defineDictionary } from '#app/i18n/defineDictionary.ts'

/** The card on home, and what both panels say. */
export const { useT: useLiquidityT } = defineDictionary({
  en: {
    'liqPos.title': 'Liquidity',
    'liqPos.line.one': '{amountX} {symbolX} + {amountY} {symbolY} · {count} bin · step {step}',
    'liqPos.line.other': '{amountX} {symbolX} + {amountY} {symbolY} · {count} bins · step {step}',
    'liqPos.footer': 'Shows what lies within {window} bins of each pool’s price.',
    'shared.inRange': 'In range',
    'shared.outOfRange': 'Out of range',
    'shared.balance': 'Balance {amount}',
    'shared.done': 'It went through.',
  },
  zh: {
    'liqPos.title': '流动性',
    'liqPos.line.one': '{amountX} {symbolX} + {amountY} {symbolY} · {count} 格 · 步长 {step}',
    'liqPos.line.other': '{amountX} {symbolX} + {amountY} {symbolY} · {count} 格 · 步长 {step}',
    'liqPos.footer': '显示各资金池当前价格上下 {window} 格内的仓位。',
    'shared.inRange': '区间内',
    'shared.outOfRange': '区间外',
    'shared.balance': '余额 {amount}',
    'shared.done': '已完成。',
  },
  ja: {
    'liqPos.title': '流動性',
    'liqPos.line.one': '{amountX} {symbolX} + {amountY} {symbolY} · {count}ビン · 刻み{step}',
    'liqPos.line.other': '{amountX} {symbolX} + {amountY} {symbolY} · {count}ビン · 刻み{step}',
    'liqPos.footer': '各プールの価格から{window}ビン以内のものを表示します。',
    'shared.inRange': '範囲内',
    'shared.outOfRange': '範囲外',
    'shared.balance': '残高 {amount}',
    'shared.done': '完了しました。',
  },
  ko: {
    'liqPos.title': '유동성',
    'liqPos.line.one': '{amountX} {symbolX} + {amountY} {symbolY} · 구간 {count}개 · 간격 {step}',
    'liqPos.line.other': '{amountX} {symbolX} + {amountY} {symbolY} · 구간 {count}개 · 간격 {step}',
    'liqPos.footer': '각 풀의 가격에서 {window}개 구간 안에 있는 것만 보여요.',
    'shared.inRange': '범위 안',
    'shared.outOfRange': '범위 밖',
    'shared.balance': '잔액 {amount}',
    'shared.done': '완료됐어요.',
  },
})
