/*
 * Holds the words shared by the trade parts in four languages and exports the hook that reads
 * them. Callers fill placeholders by name, as `RangeBar` does with `lower` and `upper`, so a
 * translation may move a placeholder but must keep its name.
 */
import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { useT: useTradePartsT } = defineDictionary({
  en: {
    asks: 'Sell orders',
    bids: 'Buy orders',
    price: 'Price, {symbol}',
    size: 'Size, {symbol}',
    levels: 'More prices',
    range: 'From {lower} to {upper}',
    unknown: 'Not known',
  },
  zh: {
    asks: '卖单',
    bids: '买单',
    price: '价格（{symbol}）',
    size: '数量（{symbol}）',
    levels: '更多价位',
    range: '从 {lower} 到 {upper}',
    unknown: '未知',
  },
  ja: {
    asks: '売り注文',
    bids: '買い注文',
    price: '価格（{symbol}）',
    size: '数量（{symbol}）',
    levels: 'ほかの価格',
    range: '{lower}〜{upper}',
    unknown: '不明',
  },
  ko: {
    asks: '매도 주문',
    bids: '매수 주문',
    price: '가격({symbol})',
    size: '수량({symbol})',
    levels: '호가 더 보기',
    range: '{lower}~{upper}',
    unknown: '알 수 없음',
  },
})
