import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { t: clientT } = defineDictionary({
  en: {
    unavailable: 'HelloTrade isn’t available in this version, and ZELVAR signs nothing for it.',
    unreachable: 'HelloTrade: could not reach the trading gateway',
    closed: 'HelloTrade: connection closed',
    notConnected: 'HelloTrade: not connected',
    noReply: 'HelloTrade: no reply in 15 s',
  },
  zh: {
    unavailable: '这个版本无法使用 HelloTrade，也不会为它签名。',
    unreachable: 'HelloTrade：连接不上交易网关',
    closed: 'HelloTrade：连接已断开',
    notConnected: 'HelloTrade：未连接',
    noReply: 'HelloTrade：15 秒内没有回应',
  },
  ja: {
    unavailable: 'このバージョンではHelloTradeを使えません。署名も行いません。',
    unreachable: 'HelloTrade：取引ゲートウェイに接続できません',
    closed: 'HelloTrade：接続が切れました',
    notConnected: 'HelloTrade：接続されていません',
    noReply: 'HelloTrade：15秒たっても応答がありません',
  },
  ko: {
    unavailable: '이 버전에서는 HelloTrade를 쓸 수 없고, 서명도 하지 않아요.',
    unreachable: 'HelloTrade: 거래 게이트웨이에 연결할 수 없어요',
    closed: 'HelloTrade: 연결이 끊겼어요',
    notConnected: 'HelloTrade: 연결돼 있지 않아요',
    noReply: 'HelloTrade: 15초 동안 응답이 없어요',
  },
})
