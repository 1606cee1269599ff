import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { t: yieldErrorT } = defineDictionary({
  en: {
    enterAmount: 'Enter an amount',
    tooLarge:
      'Transaction too large for one Solana tx — try a simpler action (e.g. deposit after the wallet already has a position).',
    simulationFailed: 'Simulation failed — nothing was signed. {reason}',
    noBalance: "The RPC couldn't verify this transaction's balance impact — not signing.",
    outflow:
      'This would move {amount} SOL out of the wallet, more than the action explains — refusing to sign.',
    'jito.noPool': 'Jito stake pool account not found',
    'jito.tooMuch': 'More JitoSOL than you hold',
    'jito.reserveShort':
      "Jito's instant-unstake reserve only holds {amount} SOL right now — unstake less, or use the delayed (stake-account) unstake on {site}.",
    'kamino.noReserve': 'Kamino reserve not found',
    'kamino.reserveGone': 'Kamino reserve {reserve}… not found',
    'kamino.closed': 'This Kamino reserve is not accepting deposits right now',
    'kamino.noPosition': 'No Kamino position for this wallet',
    'kamino.noDeposit': 'No {symbol} deposited on Kamino',
    'kamino.tooMuch': 'More than you have deposited',
    'marginfi.noBank': 'marginfi bank not found',
    'marginfi.paused': 'This marginfi bank is paused',
    'marginfi.noAccount': 'No marginfi account for this wallet',
    'marginfi.searchFailed':
      'Solana didn’t say whether you already have a marginfi account, so nothing was sent. Try again later.',
    'perps.noPool': 'Jupiter Perps pool not found',
  },
  zh: {
    enterAmount: '输入金额',
    tooLarge: '交易太大，一笔 Solana 交易放不下。换一个更简单的操作（例如已有持仓后再存入）。',
    simulationFailed: '试运行失败，没有签名。{reason}',
    noBalance: '节点无法核实这笔交易对余额的影响，没有签名。',
    outflow: '这会从钱包转出 {amount} SOL，超出了此操作所需，没有签名。',
    'jito.noPool': '找不到 Jito 质押池账户',
    'jito.tooMuch': '超过了你持有的 JitoSOL',
    'jito.reserveShort':
      'Jito 目前只能立即支付 {amount} SOL。减少金额，或到 {site} 排队解除质押（质押账户）。',
    'kamino.noReserve': '找不到 Kamino 资金池',
    'kamino.reserveGone': '找不到 Kamino 资金池 {reserve}…',
    'kamino.closed': '这个 Kamino 资金池现在不接受存入',
    'kamino.noPosition': '这个钱包在 Kamino 没有持仓',
    'kamino.noDeposit': '没有在 Kamino 存入 {symbol}',
    'kamino.tooMuch': '超过了已存入的金额',
    'marginfi.noBank': '找不到 marginfi 资金池',
    'marginfi.paused': '这个 marginfi 资金池已暂停',
    'marginfi.noAccount': '这个钱包没有 marginfi 账户',
    'marginfi.searchFailed': '查不到你是否已有 marginfi 账户，因此没有发出交易。稍后再试。',
    'perps.noPool': '找不到 Jupiter Perps 资金池',
  },
  ja: {
    enterAmount: '数量を入力してください',
    tooLarge:
      'Solanaの1件の取引には大きすぎます。より簡単な操作を試してください（ポジションを作ったあとで預けるなど）。',
    simulationFailed: 'シミュレーションに失敗したため、署名していません。{reason}',
    noBalance: '残高への影響をノードで確認できないため、署名しません。',
    outflow: 'この操作に必要な額を超える{amount} SOLがウォレットから出るため、署名しません。',
    'jito.noPool': 'Jitoのステーキングプールが見つかりません',
    'jito.tooMuch': '保有しているJitoSOLを超えています',
    'jito.reserveShort':
      'Jitoの即時解除の準備金は今{amount} SOLだけです。数量を減らすか、{site}で通常の解除（ステーキングアカウント）を使ってください。',
    'kamino.noReserve': 'Kaminoのリザーブが見つかりません',
    'kamino.reserveGone': 'Kaminoのリザーブ{reserve}…が見つかりません',
    'kamino.closed': 'このKaminoのリザーブは今、預け入れを受け付けていません',
    'kamino.noPosition': 'このウォレットにKaminoのポジションはありません',
    'kamino.noDeposit': 'Kaminoに預けた{symbol}はありません',
    'kamino.tooMuch': '預けた数量を超えています',
    'marginfi.noBank': 'marginfiのバンクが見つかりません',
    'marginfi.paused': 'このmarginfiのバンクは停止中です',
    'marginfi.noAccount': 'このウォレットにmarginfiのアカウントはありません',
    'marginfi.searchFailed':
      'marginfiのアカウントがすでにあるか確認できなかったため、送信していません。あとでもう一度試してください。',
    'perps.noPool': 'Jupiter Perpsのプールが見つかりません',
  },
  ko: {
    enterAmount: '수량을 입력해 주세요',
    tooLarge:
      'Solana 거래 한 건에 담기에는 너무 커요. 더 간단한 작업으로 해 보세요(예: 포지션이 생긴 뒤에 예치).',
    simulationFailed: '시뮬레이션에 실패해서 서명하지 않았어요. {reason}',
    noBalance: '노드가 이 거래의 잔액 변화를 확인하지 못해서 서명하지 않아요.',
    outflow: '이 작업에 필요한 것보다 많은 {amount} SOL이 지갑에서 나가서 서명하지 않아요.',
    'jito.noPool': 'Jito 스테이킹 풀 계정을 찾지 못했어요',
    'jito.tooMuch': '보유한 JitoSOL보다 많아요',
    'jito.reserveShort':
      'Jito의 즉시 해제 준비금이 지금 {amount} SOL뿐이에요. 수량을 줄이거나 {site}에서 지연 해제(스테이크 계정)를 이용해 주세요.',
    'kamino.noReserve': 'Kamino 리저브를 찾지 못했어요',
    'kamino.reserveGone': 'Kamino 리저브({reserve}…)를 찾지 못했어요',
    'kamino.closed': '이 Kamino 리저브는 지금 예치를 받지 않아요',
    'kamino.noPosition': '이 지갑에는 Kamino 포지션이 없어요',
    'kamino.noDeposit': 'Kamino에 예치한 {symbol} 잔액이 없어요',
    'kamino.tooMuch': '예치한 수량보다 많아요',
    'marginfi.noBank': 'marginfi 뱅크를 찾지 못했어요',
    'marginfi.paused': '이 marginfi 뱅크는 중지됐어요',
    'marginfi.noAccount': '이 지갑에는 marginfi 계정이 없어요',
    'marginfi.searchFailed':
      'marginfi 계정이 이미 있는지 확인하지 못해서 보내지 않았어요. 나중에 다시 시도해 주세요.',
    'perps.noPool': 'Jupiter Perps 풀을 찾지 못했어요',
  },
})
