import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { t } = defineDictionary({
  en: {
    'refuse.noActions': 'The app sent a transaction with no actions.',
    'refuse.noMethod': 'FunctionCall without a method name.',
    'refuse.gas': 'The app asked for more gas than a NEAR transaction allows.',
    'refuse.type':
      'ZELVAR does not sign NEAR "{type}" actions from a website. Only transfers and contract calls.',
    'refuse.amount': 'Bad amount "{value}" — expected an integer in yoctoNEAR.',
    'refuse.directCalls':
      "ZELVAR won't turn off direct calls on NEAR Intents: a direct call from your account is how it withdraws what it holds there.",
    'call.addsKey':
      'This ADDS A KEY ({key}) to your NEAR Intents account. Whoever holds it can move everything in your Intents balance, at any time.',
    'call.moves':
      'This calls {method} on intents.near, which moves funds out of your NEAR Intents balance{what}. Only approve on an Intents app you opened yourself.',
    'call.movesTo':
      'This calls {method} on intents.near, which moves funds out of your NEAR Intents balance to {receiver}{what}. Only approve on an Intents app you opened yourself.',
    'call.unreadableArgs': 'arguments ZELVAR could not read',
    'intent.addsKey':
      'It ADDS A NEW KEY ({key}) to your Intents account. Whoever holds that key can move everything in it, at any time, without asking you again.',
    'intent.compact':
      'It lists an action ("{name}") in a compact form ZELVAR does not decode, so ZELVAR cannot tell you where funds go.',
    'intent.unreadable': 'It contains an action ZELVAR cannot read, so ZELVAR cannot tell you what it does.',
    'intent.unknown':
      'It contains an action ZELVAR does not recognise ("{name}"), so ZELVAR cannot tell you what it does.',
    'intent.calls': 'It calls another contract ({contract}) in your name.',
    'intent.storage':
      'It also pays {amount} yoctoNEAR of your wNEAR as "storage" to {token}, which is not refunded.',
    'order.notSignIn':
      'This is a NEAR Intents order, not a sign-in. Signing it lets whoever receives the signature move funds from your NEAR Intents balance: {summary}. Only sign on an Intents app you opened yourself.',
    'order.unreadableAddressed':
      'This signature is addressed to intents.near, the NEAR Intents contract, which treats a signed message as permission to move your Intents balance. ZELVAR could not read what this one authorizes. Reject unless you started this on an Intents app you trust.',
    'order.unreadable':
      'This message looks like a NEAR Intents order that ZELVAR could not read. A signed order can move funds from your Intents balance. Reject unless you started this on an Intents app you trust.',
  },
  zh: {
    'refuse.noActions': '网站发来的交易没有任何操作。',
    'refuse.noMethod': '合约调用没有方法名。',
    'refuse.gas': '网站要求的计算量超过了 NEAR 交易的上限。',
    'refuse.type': 'ZELVAR 不会为网站签署 NEAR 的“{type}”操作，只签转账和合约调用。',
    'refuse.amount': '金额“{value}”不对，应该是以 yoctoNEAR 计的整数。',
    'refuse.directCalls': 'ZELVAR 不会关闭 NEAR Intents 的直接调用：取出那里的资金要靠你账户的直接调用。',
    'call.addsKey':
      '这会给你的 NEAR Intents 账户添加一把密钥（{key}）。持有它的人随时能转走你 Intents 里的全部余额。',
    'call.moves':
      '这会调用 intents.near 的 {method}，从你的 NEAR Intents 余额转出资金{what}。只在你自己打开的 Intents 网站上同意。',
    'call.movesTo':
      '这会调用 intents.near 的 {method}，把你 NEAR Intents 余额里的资金转给 {receiver}{what}。只在你自己打开的 Intents 网站上同意。',
    'call.unreadableArgs': '参数无法读取',
    'intent.addsKey':
      '它会给你的 Intents 账户添加一把新密钥（{key}）。持有它的人随时能转走全部资金，不用再问你。',
    'intent.compact': '其中一个操作（“{name}”）用了 ZELVAR 不解析的紧凑格式，无法告诉你资金去向。',
    'intent.unreadable': '其中有一个读不懂的操作，无法告诉你它会做什么。',
    'intent.unknown': '其中有一个不认识的操作（“{name}”），无法告诉你它会做什么。',
    'intent.calls': '它会以你的名义调用另一个智能合约（{contract}）。',
    'intent.storage': '它还会把你的 {amount} yoctoNEAR 的 wNEAR 作为“存储费”付给 {token}，不会退还。',
    'order.notSignIn':
      '这是 NEAR Intents 订单，不是登录。签名后，拿到签名的人就能动用你的 NEAR Intents 余额：{summary}。只在你自己打开的 Intents 网站上签名。',
    'order.unreadableAddressed':
      '这个签名发给 NEAR Intents 的智能合约 intents.near，它会把签过名的消息当作动用你 Intents 余额的许可。ZELVAR 读不懂这条消息授权了什么。除非是你在信任的 Intents 网站上发起的，否则拒绝。',
    'order.unreadable':
      '这条消息像是一个读不懂的 NEAR Intents 订单。签过名的订单能动用你的 Intents 余额。除非是你在信任的 Intents 网站上发起的，否则拒绝。',
  },
  ja: {
    'refuse.noActions': 'サイトから届いた取引に操作が含まれていません。',
    'refuse.noMethod': 'コントラクトの呼び出しにメソッド名がありません。',
    'refuse.gas': 'サイトが求める計算量が、NEARの取引の上限を超えています。',
    'refuse.type':
      'サイトからのNEARの「{type}」操作には署名しません。署名できるのは送金とコントラクトの呼び出しだけです。',
    'refuse.amount': '金額「{value}」を読み取れません。yoctoNEAR単位の整数が必要です。',
    'refuse.directCalls':
      'NEAR Intentsの直接呼び出しはオフにしません。そこにある資金は、アカウントからの直接呼び出しで引き出すためです。',
    'call.addsKey':
      'NEAR Intentsのアカウントにキー（{key}）を追加します。そのキーを持つ人は、Intentsの残高をいつでもすべて動かせます。',
    'call.moves':
      'intents.nearの{method}を呼び出し、NEAR Intentsの残高から資金を動かします{what}。自分で開いたIntentsのサイトでだけ承認してください。',
    'call.movesTo':
      'intents.nearの{method}を呼び出し、NEAR Intentsの残高から{receiver}に資金を送ります{what}。自分で開いたIntentsのサイトでだけ承認してください。',
    'call.unreadableArgs': '読み取れない引数',
    'intent.addsKey':
      'Intentsのアカウントに新しいキー（{key}）を追加します。そのキーを持つ人は、確認なしでいつでもすべてを動かせます。',
    'intent.compact': '操作（「{name}」）が解読できない短縮形式のため、資金の行き先がわかりません。',
    'intent.unreadable': '読み取れない操作が含まれているため、何が起きるかわかりません。',
    'intent.unknown': '不明な操作（「{name}」）が含まれているため、何が起きるかわかりません。',
    'intent.calls': 'このアカウントの名義で別のコントラクト（{contract}）を呼び出します。',
    'intent.storage':
      'さらに{amount} yoctoNEARのwNEARを「ストレージ代」として{token}に支払います。返金はされません。',
    'order.notSignIn':
      'これはログインではなく、NEAR Intentsの注文です。署名を受け取った人は、NEAR Intentsの残高を動かせます：{summary}。自分で開いたIntentsのサイトでだけ署名してください。',
    'order.unreadableAddressed':
      'この署名の宛先はNEAR Intentsのコントラクトintents.nearで、署名済みのメッセージは残高を動かす許可になります。何を許可する内容かは読み取れませんでした。信頼するIntentsのサイトで自分から始めた操作でなければ、拒否してください。',
    'order.unreadable':
      'NEAR Intentsの注文のようですが、読み取れませんでした。署名した注文はIntentsの残高を動かせます。信頼するIntentsのサイトで自分から始めた操作でなければ、拒否してください。',
  },
  ko: {
    'refuse.noActions': '사이트가 보낸 거래에 작업이 하나도 없어요.',
    'refuse.noMethod': '컨트랙트 호출에 메서드 이름이 없어요.',
    'refuse.gas': '사이트가 요청한 연산량이 NEAR 거래의 한도를 넘어요.',
    'refuse.type': '사이트가 요청한 NEAR “{type}” 작업에는 서명하지 않아요. 송금과 컨트랙트 호출만 서명해요.',
    'refuse.amount': '“{value}” 금액을 읽을 수 없어요. yoctoNEAR 단위의 정수여야 해요.',
    'refuse.directCalls':
      'NEAR Intents의 직접 호출은 끄지 않아요. 그곳의 돈은 계정의 직접 호출로 인출하기 때문이에요.',
    'call.addsKey':
      'NEAR Intents 계정에 키({key})를 추가해요. 그 키를 가진 사람은 언제든 Intents 잔액을 모두 옮길 수 있어요.',
    'call.moves':
      'intents.near의 {method} 호출로 NEAR Intents 잔액에서 돈이 나가요{what}. 직접 연 Intents 사이트에서만 승인해 주세요.',
    'call.movesTo':
      'intents.near의 {method} 호출로 NEAR Intents 잔액에서 {receiver}에게 돈이 나가요{what}. 직접 연 Intents 사이트에서만 승인해 주세요.',
    'call.unreadableArgs': '읽을 수 없는 인수',
    'intent.addsKey':
      'Intents 계정에 새 키({key})를 추가해요. 그 키를 가진 사람은 다시 묻지 않고 언제든 전부 옮길 수 있어요.',
    'intent.compact': '작업(“{name}”)이 해석할 수 없는 축약 형식이라 돈이 어디로 가는지 알 수 없어요.',
    'intent.unreadable': '읽을 수 없는 작업이 들어 있어서 무슨 일이 생길지 알 수 없어요.',
    'intent.unknown': '알 수 없는 작업(“{name}”)이 들어 있어서 무슨 일이 생길지 알 수 없어요.',
    'intent.calls': '이 계정의 이름으로 다른 컨트랙트({contract})를 호출해요.',
    'intent.storage': 'wNEAR {amount} yoctoNEAR도 “저장 비용”으로 {token}에 내고, 돌려받지 못해요.',
    'order.notSignIn':
      '로그인이 아니라 NEAR Intents 주문이에요. 서명을 받은 사람은 NEAR Intents 잔액을 옮길 수 있어요: {summary}. 직접 연 Intents 사이트에서만 서명해 주세요.',
    'order.unreadableAddressed':
      '이 서명은 NEAR Intents 컨트랙트인 intents.near로 가고, 서명한 메시지는 Intents 잔액을 옮길 권한이 돼요. 무엇을 허용하는지는 읽지 못했어요. 믿는 Intents 사이트에서 직접 시작한 게 아니라면 거절해 주세요.',
    'order.unreadable':
      'NEAR Intents 주문으로 보이지만 읽지 못했어요. 서명한 주문은 Intents 잔액을 옮길 수 있어요. 믿는 Intents 사이트에서 직접 시작한 게 아니라면 거절해 주세요.',
  },
})
