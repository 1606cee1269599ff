import { defineDictionary } from '#app/i18n/defineDictionary.ts'

/** What stands between a person and an update of their private balance, and what is done meanwhile. */
export const { t: protocolT } = defineDictionary({
  en: {
    turnOnFirst: 'Turn confidential balances on first.',
    recipientOff:
      'That address has not turned confidential balances on yet — they need to do it once before they can receive.',
    depositorOff: 'That address has not turned confidential balances on.',
    otherKey: 'The key registered for this address is not the one in use here.',
    badRecipientKey: 'The recipient’s registered key is not a version this wallet can encrypt to.',
    registeredElsewhere:
      'This address is registered, but not with the key that was just set up. Do not wrap anything into it; use a different account.',
    otherOwner: 'This account’s confidential balance was not written by this wallet’s key.',
    unknownKind: 'Pending entry {index} has an unknown kind.',
    noteMissing:
      'The RPC did not return incoming payment #{index} (block {block}). Nothing was changed — try again, or use another RPC.',
    onlyDestroys:
      'Nothing readable is behind that payment, so skipping it would only destroy it. If it is from someone you know, ask them before doing anything.',
    notEnough: 'Not enough confidential balance.',
    collectFirst:
      'Part of this balance is still in the incoming queue beyond the eight entries one transaction can fold in. Collect first, then send.',
    noSecondNode:
      'A payment that can’t be read is skipped only once a second node has shown the same. None answered, so nothing was skipped. Try again later.',
    unreadableNow: 'The new balance would not be readable by this wallet. Nothing was sent.',
    'unreadable.one': 'An incoming payment cannot be read by this wallet.',
    'unreadable.other': '{n} incoming payments cannot be read by this wallet.',
    'unreadableTavrisk.one': 'One payment into this Tavrisk cannot be read with its key.',
    'unreadableTavrisk.other': '{n} payments into this Tavrisk cannot be read with its key.',
    tooSmall: 'That address does not accept deposits this small (after the 0.35% fee).',
    otherToken: 'That Tavrisk holds another token.',
    wrongTavriskAddress:
      'The registration this node returned for that Tavrisk does not match its address. Nothing was sent; try another RPC.',
    nodeBehind: 'The network doesn’t show your last transaction yet. Try again in a moment.',
    changedMeanwhile: 'The balance has probably changed in the meantime. Look at it, then try again.',
    noAddress: 'This is a Solana-only account — it has no confidential balances',
    'step.reading': 'Reading your balance…',
    'step.make': 'Make private',
    'step.update': 'Update the balance',
  },
  zh: {
    turnOnFirst: '先开启私密余额。',
    recipientOff: '这个地址还没有开启私密余额。对方需要先开启一次，才能收款。',
    depositorOff: '这个地址还没有开启私密余额。',
    otherKey: '这个地址登记的密钥不是现在使用的密钥。',
    badRecipientKey: '这个钱包不支持收款人登记的密钥版本，无法加密。',
    registeredElsewhere: '这个地址已登记，但登记的不是刚设置的密钥。不要向它转入任何资金，换一个账户。',
    otherOwner: '这个账户的私密余额不是由此钱包的密钥写入的。',
    unknownKind: '第 {index} 条待入账记录的类型无法识别。',
    noteMissing: '节点没有返回第 {index} 笔收款（区块 {block}）。没有任何变动，可以重试，或换一个节点。',
    onlyDestroys: '这笔付款后面没有可读取的款项，跳过只会让它永远丢失。如果付款人是你认识的人，先问问对方。',
    notEnough: '私密余额不足。',
    collectFirst: '部分余额还在待入账队列里，一笔交易最多只能入账八条。先入账，再转出。',
    noSecondNode:
      '无法读取的付款，要等另一个节点给出相同结果后才会跳过。目前没有节点回应，所以没有跳过任何付款。稍后再试。',
    unreadableNow: '这个钱包将无法读取更新后的余额，所以没有发送任何交易。',
    'unreadable.one': '这个钱包无法读取 1 笔收款。',
    'unreadable.other': '这个钱包无法读取 {n} 笔收款。',
    'unreadableTavrisk.one': '有 1 笔转入此 Tavrisk 的付款无法用它的密钥读取。',
    'unreadableTavrisk.other': '有 {n} 笔转入此 Tavrisk 的付款无法用它的密钥读取。',
    tooSmall: '扣除 0.35% 服务费后，这笔金额低于该地址接受的最低存入额。',
    otherToken: '这个 Tavrisk 存放的是另一种代币。',
    wrongTavriskAddress: '节点返回的 Tavrisk 登记信息与地址不符。没有发送任何交易，换一个节点再试。',
    nodeBehind: '网络还没有显示你的上一笔交易，稍后再试。',
    changedMeanwhile: '余额可能在此期间有变动。先核对余额，再重试。',
    noAddress: '这是仅支持 Solana 的账户，没有私密余额。',
    'step.reading': '正在读取余额…',
    'step.make': '转为私密',
    'step.update': '更新余额',
  },
  ja: {
    turnOnFirst: '先に非公開残高をオンにしてください。',
    recipientOff:
      'このアドレスはまだ非公開残高をオンにしていません。受け取るには、相手が一度オンにする必要があります。',
    depositorOff: 'このアドレスは非公開残高をオンにしていません。',
    otherKey: 'このアドレスに登録されている鍵は、今使っている鍵と違います。',
    badRecipientKey: '送り先に登録されている鍵のバージョンには、このウォレットでは暗号化できません。',
    registeredElsewhere:
      'このアドレスは登録済みですが、設定したばかりの鍵ではありません。ここには何も入れず、別のアカウントを使ってください。',
    otherOwner: 'このアカウントの非公開残高は、このウォレットの鍵で書かれたものではありません。',
    unknownKind: '入金待ち{index}番の種類がわかりません。',
    noteMissing:
      'ノードが入金{index}番（ブロック{block}）を返しませんでした。何も変わっていません。もう一度試すか、別のノードを使ってください。',
    onlyDestroys:
      'この支払いの後ろに読み取れるものはないため、飛ばすと失われるだけです。知っている人からなら、先に本人に聞いてください。',
    notEnough: '非公開残高が足りません。',
    collectFirst:
      '残高の一部はまだ入金待ちです。1回の取引でまとめられるのは8件までなので、先に受け取ってから送ってください。',
    noSecondNode:
      '読み取れない支払いは、別のノードでも同じ結果になったときだけ飛ばせます。応答がなかったため、何も飛ばしていません。あとでもう一度試してください。',
    unreadableNow: '更新後の残高をこのウォレットで読み取れなくなります。何も送信していません。',
    'unreadable.one': 'このウォレットでは読み取れない入金が1件あります。',
    'unreadable.other': 'このウォレットでは読み取れない入金が{n}件あります。',
    'unreadableTavrisk.one': 'このTavriskには、キーで読み取れない入金が1件あります。',
    'unreadableTavrisk.other': 'このTavriskには、キーで読み取れない入金が{n}件あります。',
    tooSmall: '手数料0.35%を引くと、このアドレスが受け付ける最低額に届きません。',
    otherToken: 'このTavriskは別のコイン用です。',
    wrongTavriskAddress:
      'ノードが返したTavriskの登録がアドレスと一致しません。何も送信していません。別のノードで試してください。',
    nodeBehind: '直前の取引がまだネットワークに反映されていません。少し待ってからもう一度試してください。',
    changedMeanwhile: 'その間に残高が変わったようです。残高を確認してから、もう一度試してください。',
    noAddress: 'これはSolana専用のアカウントのため、非公開残高はありません。',
    'step.reading': '残高を読み取り中…',
    'step.make': '非公開にする',
    'step.update': '残高を更新',
  },
  ko: {
    turnOnFirst: '먼저 비공개 잔액을 켜 주세요.',
    recipientOff: '이 주소는 아직 비공개 잔액을 켜지 않았어요. 받으려면 상대방이 한 번 켜야 해요.',
    depositorOff: '이 주소는 비공개 잔액을 켜지 않았어요.',
    otherKey: '이 주소에 등록된 키가 지금 쓰는 키와 달라요.',
    badRecipientKey: '받는 사람이 등록한 키 버전으로는 이 지갑에서 암호화할 수 없어요.',
    registeredElsewhere:
      '이 주소는 등록돼 있지만 방금 설정한 키가 아니에요. 여기에 아무것도 넣지 말고 다른 계정을 써 주세요.',
    otherOwner: '이 계정의 비공개 잔액은 이 지갑의 키로 기록된 것이 아니에요.',
    unknownKind: '입금 대기 {index}번의 종류를 알 수 없어요.',
    noteMissing:
      '노드가 입금 {index}번(블록 {block})을 돌려주지 않았어요. 바뀐 것은 없어요. 다시 시도하거나 다른 노드를 써 주세요.',
    onlyDestroys:
      '이 입금 뒤에는 읽을 수 있는 돈이 없어서, 건너뛰면 그 돈만 사라져요. 아는 사람이 보냈다면 먼저 물어봐 주세요.',
    notEnough: '비공개 잔액이 부족해요.',
    collectFirst:
      '잔액 일부가 아직 입금 대기 중이에요. 거래 한 번에 8건까지만 합칠 수 있으니, 먼저 받은 뒤에 보내 주세요.',
    noSecondNode:
      '읽을 수 없는 입금은 다른 노드에서도 같은 결과가 나와야 건너뛰어요. 응답한 노드가 없어서 아무것도 건너뛰지 않았어요. 나중에 다시 시도해 주세요.',
    unreadableNow: '새 잔액을 이 지갑에서 읽을 수 없게 돼요. 아무것도 보내지 않았어요.',
    'unreadable.one': '이 지갑에서 읽을 수 없는 입금이 1건 있어요.',
    'unreadable.other': '이 지갑에서 읽을 수 없는 입금이 {n}건 있어요.',
    'unreadableTavrisk.one': '이 Tavrisk에 키로 읽을 수 없는 입금이 1건 있어요.',
    'unreadableTavrisk.other': '이 Tavrisk에 키로 읽을 수 없는 입금이 {n}건 있어요.',
    tooSmall: '수수료 0.35%를 빼면 이 주소가 받는 최소 금액보다 적어요.',
    otherToken: '이 Tavrisk는 다른 코인용이에요.',
    wrongTavriskAddress:
      '노드가 알려 준 Tavrisk 등록 정보가 주소와 맞지 않아요. 아무것도 보내지 않았어요. 다른 노드로 시도해 주세요.',
    nodeBehind: '네트워크에 방금 한 거래가 아직 보이지 않아요. 잠시 후 다시 시도해 주세요.',
    changedMeanwhile: '그사이 잔액이 바뀐 것 같아요. 잔액을 확인한 뒤 다시 시도해 주세요.',
    noAddress: 'Solana 전용 계정이라 비공개 잔액이 없어요.',
    'step.reading': '잔액을 읽는 중…',
    'step.make': '비공개로 전환',
    'step.update': '잔액 업데이트',
  },
})
