import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { t: buyFlowT } = defineDictionary({
  en: {
    'near.buy.reserving': 'Reserving a deposit address…',
    'near.buy.waitingDeposit': 'Waiting for your deposit…',
    'near.buy.depositSeen': 'NEAR Intents has seen your deposit…',
    'near.buy.depositShort': 'Less arrived than was quoted…',
    'near.buy.filling': 'NEAR Intents is delivering NEAR…',
    'near.buy.delivered': 'Your NEAR has arrived…',
    'near.buy.pricing': 'Pricing {symbol}…',
    'near.buy.buying': 'Buying {symbol}…',
    'near.buy.registeringToken': 'Registering with the token…',
    'near.buy.movingOut': 'Moving it to your account…',
    nothingToMove: 'Nothing to move.',
    balanceUnread: "Couldn't read this account's NEAR balance right now.",
    balanceUnreadResume:
      "Couldn't read this account's NEAR balance right now, so nothing was bought yet. Your NEAR is on this account: tap Resume in a minute.",
    ownSendScreen: '{symbol} pays through its own send screen; use NEAR Intents to bring NEAR here first.',
    needsMemo: "This deposit needs a memo the wallet can't attach. Nothing was sent.",
    addressInUse: 'NEAR Intents gave the deposit address of an earlier buy. Nothing was sent.',
    drifted:
      'NEAR Intents now quotes noticeably less NEAR than the quote you reviewed. Nothing was sent; get a fresh quote.',
    running: 'This buy is already running.',
    runningElsewhere: 'This buy is already running in another ZELVAR window.',
    changed:
      'This buy changed while it was being finished (another ZELVAR window?) — check your balances before doing anything else.',
    notOnRecord:
      "This buy isn't in this device's records any more, so ZELVAR won't run it. Your NEAR, if it arrived, is on your NEAR account.",
    interrupted: 'This buy was interrupted while swapping — check your balances before buying again.',
    closed: 'This buy is already closed.',
    noLimit:
      "This buy has no price limit on record, so ZELVAR won't run it. Your NEAR, if it arrived, is on your NEAR account — buy with it from this screen.",
    earlierLanded:
      'Your earlier deposit of {paid} went through after all, so nothing more was sent. Go back to the {symbol} buy screen and tap Resume.',
    neverPaid: 'The deposit was never made, so nothing was bought. Your {paid} is where it was.',
    neverSeen:
      'NEAR Intents saw no deposit by its deadline, so nothing was bought. If the deposit never left, your {paid} is where it was; if it comes late, it is refunded.',
    refunded: 'NEAR Intents refunded the deposit to your origin address{why}. Nothing was bought.',
    failed: "NEAR Intents couldn't fill this{why}. Nothing was bought.",
    notDelivered: "NEAR Intents hasn't delivered yet. The buy picks up again when you reopen this token.",
    notShown:
      "NEAR Intents reports the NEAR delivered, but it hasn't shown on this account yet (or it all went to the network-fee reserve). Buy with NEAR from this screen in a minute.",
    noPool:
      'No pool will fill {symbol} right now. Your NEAR is on this account — buy with it from this screen.',
    pastLimit:
      "{symbol}'s price moved past your limit while the NEAR was on its way, so nothing was bought. Your NEAR is on this account — buy with it from this screen if you still want to.",
    noFeeNear:
      "The NEAR arrived, but the swap needs about {near} NEAR free for its network fee (held up front, mostly refunded) and the account doesn't have that on top. Nothing was bought; your NEAR is on this account — add a little NEAR and buy from this screen.",
    stayed: 'Your NEAR is on this account — buy with it from this screen.',
    stayedWrapped: 'Your NEAR (possibly now wNEAR) is on this account — buy with it from this screen.',
  },
  zh: {
    'near.buy.reserving': '正在获取存入地址…',
    'near.buy.waitingDeposit': '正在等待存入…',
    'near.buy.depositSeen': 'NEAR Intents 已看到存入…',
    'near.buy.depositShort': '存入的数量少于报价…',
    'near.buy.filling': 'NEAR Intents 正在转入 NEAR…',
    'near.buy.delivered': 'NEAR 已到账…',
    'near.buy.pricing': '正在查询 {symbol} 的价格…',
    'near.buy.buying': '正在买入 {symbol}…',
    'near.buy.registeringToken': '正在注册代币…',
    'near.buy.movingOut': '正在转回你的账户…',
    nothingToMove: '没有可转回的代币。',
    balanceUnread: '暂时查不到这个账户的 NEAR 余额。',
    balanceUnreadResume: '暂时查不到 NEAR 余额，所以还没有买入。NEAR 在这个账户里，过一会儿点“继续”。',
    ownSendScreen: '{symbol} 要通过它自己的转账页面支付，先用 NEAR Intents 把 NEAR 转到这里。',
    needsMemo: '这笔存入需要钱包无法附加的备注，没有转出。',
    addressInUse: 'NEAR Intents 给出的是之前用过的存入地址，没有转出。',
    drifted: 'NEAR Intents 现在给出的 NEAR 明显少于刚才的报价。没有转出，重新获取报价。',
    running: '这笔买入正在进行。',
    runningElsewhere: '这笔买入正在另一个 ZELVAR 窗口中进行。',
    changed: '这笔买入在进行中发生了变化（可能是另一个 ZELVAR 窗口），先查看余额再操作。',
    notOnRecord: '本设备上已没有这笔买入的记录，不会继续。如果 NEAR 已到账，它在你的 NEAR 账户里。',
    interrupted: '这笔买入在兑换时中断了，再次买入之前先查看余额。',
    closed: '这笔买入已经结束。',
    noLimit:
      '这笔买入没有价格上限的记录，不会继续。如果 NEAR 已到账，它在你的 NEAR 账户里，可以在这里用它买入。',
    earlierLanded: '之前存入的 {paid} 其实已经转出，所以这次没有再转。回到 {symbol} 的买入页面继续。',
    neverPaid: '没有存入，也没有买入，{paid} 还在你的钱包里。',
    neverSeen:
      'NEAR Intents 在截止前没有收到存入，没有买入。如果它没有转出，{paid} 还在你的钱包里；如果迟到，会被退回。',
    refunded: 'NEAR Intents 已把存入退回原地址{why}，没有买入。',
    failed: 'NEAR Intents 没能完成这笔订单{why}，没有买入。',
    notDelivered: 'NEAR Intents 还没有转入 NEAR。重新打开这个代币时可以继续。',
    notShown: 'NEAR Intents 表示已转入，但账户里还没显示（或已全部留作网络费）。过一会儿在这里用 NEAR 买入。',
    noPool: '暂时没有资金池能卖出 {symbol}。NEAR 在这个账户里，可以在这里用它买入。',
    pastLimit:
      'NEAR 到账之前，{symbol} 的价格超过了你的上限，没有买入。NEAR 在这个账户里，仍想买入的话可以在这里用它买。',
    noFeeNear:
      'NEAR 已到账，但兑换还需要约 {near} NEAR 预付网络费（大部分会退回），账户里不够。没有买入，NEAR 在这个账户里，充值少量 NEAR 后在这里买入。',
    stayed: 'NEAR 在这个账户里，可以在这里用它买入。',
    stayedWrapped: 'NEAR（可能已是 wNEAR）在这个账户里，可以在这里用它买入。',
  },
  ja: {
    'near.buy.reserving': '入金アドレスを確保中…',
    'near.buy.waitingDeposit': '入金を待っています…',
    'near.buy.depositSeen': 'NEAR Intentsが入金を確認しました…',
    'near.buy.depositShort': '入金が見積もりより少ないようです…',
    'near.buy.filling': 'NEAR IntentsがNEARを届けています…',
    'near.buy.delivered': 'NEARが届きました…',
    'near.buy.pricing': '{symbol}の価格を確認中…',
    'near.buy.buying': '{symbol}を購入中…',
    'near.buy.registeringToken': 'トークンに登録中…',
    'near.buy.movingOut': 'アカウントに移動中…',
    nothingToMove: '移動するものがありません。',
    balanceUnread: 'このアカウントのNEARの残高を今は確認できません。',
    balanceUnreadResume:
      'NEARの残高を確認できないため、まだ購入していません。NEARはこのアカウントにあります。少ししてから「再開」を押してください。',
    ownSendScreen: '{symbol}は専用の送金画面から支払います。先にNEAR IntentsでNEARに換えてください。',
    needsMemo: 'この入金には、ウォレットでは付けられないメモが必要です。送金されていません。',
    addressInUse: 'NEAR Intentsが以前の購入と同じ入金アドレスを返しました。送金されていません。',
    drifted:
      '受け取れるNEARが、確認した見積もりよりかなり少なくなりました。送金されていません。見積もりを取り直してください。',
    running: 'この購入はすでに進行中です。',
    runningElsewhere: 'この購入は、別のZELVARのウィンドウで進行中です。',
    changed:
      'この購入は途中で状態が変わりました（別のウィンドウかもしれません）。まず残高を確認してください。',
    notOnRecord:
      'この購入は端末の記録にないため、実行しません。NEARが届いていれば、NEARのアカウントにあります。',
    interrupted: 'この購入はスワップの途中で中断されました。もう一度購入する前に、残高を確認してください。',
    closed: 'この購入はすでに終了しています。',
    noLimit:
      'この購入には価格の上限の記録がないため、実行しません。NEARが届いていれば、この画面からそのNEARで購入できます。',
    earlierLanded:
      '前回の{paid}の入金は実際には送金されていたため、今回は何も送っていません。{symbol}の購入画面に戻って再開してください。',
    neverPaid: '入金されなかったため、購入していません。{paid}はそのままです。',
    neverSeen:
      '期限までに入金が確認されなかったため、購入していません。送金されていなければ{paid}はそのままです。遅れて届いた場合は返金されます。',
    refunded: 'NEAR Intentsが入金を元のアドレスに返金しました{why}。購入していません。',
    failed: 'NEAR Intentsはこの注文を処理できませんでした{why}。購入していません。',
    notDelivered: 'NEAR Intentsからまだ届いていません。このコインをもう一度開くと再開できます。',
    notShown:
      'NEAR Intentsは届けたとしていますが、まだ反映されていません（またはすべて手数料用に残しました）。少ししてから、この画面でNEARで購入してください。',
    noPool: '今{symbol}を買えるプールがありません。NEARはこのアカウントにあり、この画面から購入に使えます。',
    pastLimit:
      'NEARが届くまでに{symbol}の価格が上限を超えたため、購入していません。NEARはこのアカウントにあり、この画面から購入に使えます。',
    noFeeNear:
      'NEARは届きましたが、スワップの手数料として別に約{near} NEAR（先に確保され、大部分は戻ります）が必要で、足りません。購入していません。NEARを少し入金して、この画面から購入してください。',
    stayed: 'NEARはこのアカウントにあり、この画面から購入に使えます。',
    stayedWrapped:
      'NEAR（wNEARになっていることがあります）はこのアカウントにあり、この画面から購入に使えます。',
  },
  ko: {
    'near.buy.reserving': '입금 주소 받는 중…',
    'near.buy.waitingDeposit': '입금을 기다리는 중…',
    'near.buy.depositSeen': 'NEAR Intents가 입금을 확인했어요…',
    'near.buy.depositShort': '입금이 견적보다 적어요…',
    'near.buy.filling': 'NEAR Intents가 NEAR를 보내는 중…',
    'near.buy.delivered': 'NEAR가 도착했어요…',
    'near.buy.pricing': '{symbol} 가격 확인 중…',
    'near.buy.buying': '{symbol} 구매 중…',
    'near.buy.registeringToken': '토큰에 등록 중…',
    'near.buy.movingOut': '계정으로 옮기는 중…',
    nothingToMove: '옮길 것이 없어요.',
    balanceUnread: '지금은 이 계정의 NEAR 잔액을 확인할 수 없어요.',
    balanceUnreadResume:
      'NEAR 잔액을 확인할 수 없어서 아직 구매하지 않았어요. NEAR는 이 계정에 있어요. 잠시 후 이어 하기를 눌러 주세요.',
    ownSendScreen: '{symbol} 코인은 전용 송금 화면에서 내야 해요. 먼저 NEAR Intents로 NEAR를 받아 주세요.',
    needsMemo: '이 입금에는 지갑이 붙일 수 없는 메모가 필요해요. 보내지 않았어요.',
    addressInUse: 'NEAR Intents가 이전 구매의 입금 주소를 줬어요. 보내지 않았어요.',
    drifted: '받을 NEAR가 확인한 견적보다 눈에 띄게 줄었어요. 보내지 않았어요. 견적을 다시 받아 주세요.',
    running: '이 구매는 이미 진행 중이에요.',
    runningElsewhere: '이 구매는 다른 ZELVAR 창에서 진행 중이에요.',
    changed: '이 구매의 상태가 도중에 바뀌었어요(다른 창일 수 있어요). 먼저 잔액을 확인해 주세요.',
    notOnRecord: '이 구매는 기기 기록에 없어서 진행하지 않아요. NEAR가 도착했다면 NEAR 계정에 있어요.',
    interrupted: '이 구매는 스왑 도중에 끊겼어요. 다시 사기 전에 잔액을 확인해 주세요.',
    closed: '이 구매는 이미 끝났어요.',
    noLimit:
      '이 구매에는 가격 한도 기록이 없어서 진행하지 않아요. NEAR가 도착했다면 이 화면에서 그 NEAR로 살 수 있어요.',
    earlierLanded:
      '이전 {paid} 입금이 실제로는 전송돼서 이번에는 아무것도 보내지 않았어요. {symbol} 구매 화면으로 돌아가서 “이어 하기”를 눌러 주세요.',
    neverPaid: '입금되지 않아서 구매하지 않았어요. {paid} 그대로 있어요.',
    neverSeen:
      '기한까지 입금이 확인되지 않아서 구매하지 않았어요. 전송되지 않았다면 {paid} 그대로 있고, 늦게 도착하면 환불돼요.',
    refunded: 'NEAR Intents가 입금을 원래 주소로 환불했어요{why}. 구매하지 않았어요.',
    failed: 'NEAR Intents가 이 주문을 처리하지 못했어요{why}. 구매하지 않았어요.',
    notDelivered: 'NEAR Intents에서 아직 도착하지 않았어요. 이 코인을 다시 열면 이어서 할 수 있어요.',
    notShown:
      'NEAR Intents는 보냈다고 하지만 아직 계정에 보이지 않아요(또는 전부 수수료용으로 남겼어요). 잠시 후 이 화면에서 NEAR로 구매해 주세요.',
    noPool:
      '지금은 {symbol} 코인을 살 수 있는 풀이 없어요. NEAR는 이 계정에 있고, 이 화면에서 구매에 쓸 수 있어요.',
    pastLimit:
      'NEAR가 오는 동안 {symbol} 가격이 한도를 넘어서 구매하지 않았어요. NEAR는 이 계정에 있고, 원하면 이 화면에서 살 수 있어요.',
    noFeeNear:
      'NEAR는 도착했지만 스왑 수수료로 약 {near} NEAR(먼저 잡아 두고 대부분 돌려줘요)가 더 필요해요. 구매하지 않았고 NEAR는 이 계정에 있어요. NEAR를 조금 충전하고 이 화면에서 구매해 주세요.',
    stayed: 'NEAR는 이 계정에 있고, 이 화면에서 구매에 쓸 수 있어요.',
    stayedWrapped: 'NEAR(wNEAR일 수 있어요)는 이 계정에 있고, 이 화면에서 구매에 쓸 수 있어요.',
  },
})
