/*
 * Holds the sentences of the venue client in English, Chinese, Japanese and Korean, under the same
 * keys in each language. Callers take `clientT` and pass a key, with values by name where the
 * sentence has placeholders. Nine of the keys, from `noAccount` to `halted`, are also the results
 * of `RULES` in `replies.ts`: the wording of a refusal picks the key, which then serves both to
 * find the sentence here and as the `code` of the error. The others are looked up by name, as
 * `unreachable` and `rateLimited` are in `hlPost.ts`.
 */
import { defineDictionary } from '#app/i18n/defineDictionary.ts'

/**
 * A new or renamed key has to change in all four languages and where it is used; for the nine
 * refusal keys that also changes the error's `code`. Placeholders keep their names in every
 * language: `dexGone` takes `name`, `minDeposit` takes `venue` and `min`. The $10 in `minimum` is
 * written out in each sentence, so it doesn't follow `MIN_NOTIONAL_USD`. Some sentences state what
 * became of the money: `noFee` says that the deposit was not sent, `onlyFee` that the fee was sent
 * and the rest is still in the wallet. Use such a key only where that holds.
 */
export const { t: clientT } = defineDictionary({
  en: {
    noAccount: 'Hyperliquid has no account for this wallet yet. Deposit USDC first.',
    feeNotApproved: 'Hyperliquid: the wallet fee has not been approved for this account yet.',
    feeUnavailable:
      'Hyperliquid cannot enable the wallet fee right now, so trading is paused here. Nothing was sent.',
    margin: 'Hyperliquid: not enough free USDC for this position. Deposit more or reduce the size.',
    minimum: 'Hyperliquid: the position must be worth at least $10.',
    noFill: 'Hyperliquid: no fill inside the price limit. The market moved or is closed; try again.',
    closed: 'This position is already closed.',
    orderGone: 'This order is already canceled or filled.',
    halted: 'Hyperliquid: this market is not trading right now.',
    unreachable: 'Hyperliquid could not be reached. Check the connection and try again.',
    rateLimited: 'Hyperliquid is rate-limiting this connection. Wait a moment and try again.',
    unreadable: 'Hyperliquid sent an answer that could not be read.',
    dexGone: 'Hyperliquid no longer lists the "{name}" exchange.',
    minDeposit:
      'Hyperliquid does not credit deposits under {venue} USDC, so the least this wallet sends is {min} USDC.',
    noFee: 'Hyperliquid: this deposit would carry no wallet fee, so it was not sent.',
    feeStep: 'Service fee',
    onlyFee:
      'Hyperliquid: the wallet fee was sent but the network did not accept the deposit itself. The rest of your USDC is still in this wallet on Arbitrum.',
  },
  zh: {
    noAccount: '这个钱包在 Hyperliquid 还没有账户。先存入 USDC。',
    feeNotApproved: 'Hyperliquid：这个账户还没有同意钱包服务费。',
    feeUnavailable: 'Hyperliquid 暂时无法启用钱包服务费，这里的交易已暂停。没有发出任何请求。',
    margin: 'Hyperliquid：可用的 USDC 不够开这个仓位。再存入一些，或减小仓位。',
    minimum: 'Hyperliquid：仓位价值至少要 $10。',
    noFill: 'Hyperliquid：限价内没有成交。价格已变动或市场已休市，可以重试。',
    closed: '这个仓位已经平掉了。',
    orderGone: '这笔挂单已撤销或已成交。',
    halted: 'Hyperliquid：这个市场现在没有交易。',
    unreachable: '连接不上 Hyperliquid。检查网络后重试。',
    rateLimited: 'Hyperliquid 限制了这个连接的请求频率。稍等片刻再试。',
    unreadable: 'Hyperliquid 的回应无法读取。',
    dexGone: 'Hyperliquid 已不再列出“{name}”交易所。',
    minDeposit: '低于 {venue} USDC 的存入 Hyperliquid 不会入账，所以最少要存 {min} USDC。',
    noFee: 'Hyperliquid：这笔存入不含钱包服务费，所以没有转出。',
    feeStep: '服务费',
    onlyFee: 'Hyperliquid：服务费已转出，但存入本身没有被网络接受。其余的 USDC 还在 Arbitrum 上的钱包里。',
  },
  ja: {
    noAccount: 'このウォレットのアカウントはHyperliquidにまだありません。先にUSDCを預けてください。',
    feeNotApproved: 'Hyperliquid：このアカウントではサービス手数料がまだ承認されていません。',
    feeUnavailable:
      'Hyperliquidでサービス手数料を有効にできないため、トレードを止めています。何も送っていません。',
    margin: 'Hyperliquid：このポジションに使えるUSDCが足りません。追加で預けるか、数量を減らしてください。',
    minimum: 'Hyperliquid：ポジションは$10以上必要です。',
    noFill:
      'Hyperliquid：価格の範囲内で約定しませんでした。相場が動いたか、市場が閉まっています。もう一度試してください。',
    closed: 'このポジションはすでに決済済みです。',
    orderGone: 'この注文はすでに取り消し済みか、約定済みです。',
    halted: 'Hyperliquid：この銘柄は今は取引されていません。',
    unreachable: 'Hyperliquidに接続できません。通信を確かめて、もう一度試してください。',
    rateLimited: 'Hyperliquidがこの接続を制限しています。少し待ってから試してください。',
    unreadable: 'Hyperliquidの応答を読み取れませんでした。',
    dexGone: 'Hyperliquidに「{name}」取引所はもうありません。',
    minDeposit: 'Hyperliquidは{venue} USDC未満の入金を反映しないため、最低額は{min} USDCです。',
    noFee: 'Hyperliquid：サービス手数料のない入金になるため、送っていません。',
    feeStep: 'サービス手数料',
    onlyFee:
      'Hyperliquid：サービス手数料は送られましたが、入金はネットワークに受け付けられませんでした。残りのUSDCはArbitrumのウォレットにあります。',
  },
  ko: {
    noAccount: 'Hyperliquid에 아직 이 지갑의 계정이 없어요. 먼저 USDC를 예치해 주세요.',
    feeNotApproved: 'Hyperliquid: 이 계정은 아직 서비스 수수료를 승인하지 않았어요.',
    feeUnavailable:
      'Hyperliquid에서 지금 서비스 수수료를 켤 수 없어 거래를 멈췄어요. 아무것도 보내지 않았어요.',
    margin: 'Hyperliquid: 이 포지션에 쓸 USDC가 부족해요. 더 예치하거나 수량을 줄여 주세요.',
    minimum: 'Hyperliquid: 포지션은 $10 이상이어야 해요.',
    noFill:
      'Hyperliquid: 가격 한도 안에서 체결되지 않았어요. 시세가 움직였거나 장이 닫혔어요. 다시 시도해 주세요.',
    closed: '이미 종료된 포지션이에요.',
    orderGone: '이미 취소됐거나 체결된 주문이에요.',
    halted: 'Hyperliquid: 이 마켓은 지금 거래되지 않아요.',
    unreachable: 'Hyperliquid에 연결할 수 없어요. 연결을 확인하고 다시 시도해 주세요.',
    rateLimited: 'Hyperliquid에서 이 연결의 요청을 제한하고 있어요. 잠시 후 다시 시도해 주세요.',
    unreadable: 'Hyperliquid의 응답을 읽을 수 없어요.',
    dexGone: 'Hyperliquid에 “{name}” 거래소가 더는 없어요.',
    minDeposit: 'Hyperliquid에서는 {venue} USDC 미만 예치가 반영되지 않아서 최소 {min} USDC부터 보내요.',
    noFee: 'Hyperliquid: 서비스 수수료가 없는 예치라서 보내지 않았어요.',
    feeStep: '서비스 수수료',
    onlyFee:
      'Hyperliquid: 서비스 수수료는 보냈지만 예치는 네트워크에서 받지 않았어요. 나머지 USDC는 Arbitrum의 지갑에 그대로 있어요.',
  },
})
