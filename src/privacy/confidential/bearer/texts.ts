import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { t: bearerT } = defineDictionary({
  en: {
    madeForOther: 'This Tavrisk was made for another token.',
    alreadyFunded: 'This Tavrisk is already funded: the earlier payment went through.',
    notSeenYet:
      'The Tavrisk was created, but this node does not show it yet. Nothing was paid into it — press the button again in a moment.',
    notThisOne: 'What is registered at this Tavrisk’s address is not this Tavrisk. Nothing was paid into it.',
    ownAddress: 'That is the Tavrisk’s own address. Send it somewhere else.',
    noTavrisk: 'No Tavrisk with this key exists on Monad.',
    moreQueued:
      'More was queued ahead of this payment while it was being claimed. Nothing is lost; open the Tavrisk again to see what it takes now.',
    stepNotSeen:
      'That step went through, but this node does not show it yet. Nothing is lost; open the Tavrisk again in a moment to go on.',
    changedMeanwhile:
      'The Tavrisk has probably changed in the meantime: somebody else may have its key. Look at what is left, then try again.',
    'leaves.created': 'The Tavrisk exists and is empty.',
    'leaves.cleared': 'Part of the queue is cleared. The money is still in the Tavrisk.',
    'step.create': 'Create the Tavrisk',
    'step.creating': 'Creating the Tavrisk…',
    'step.fund': 'Pay into it',
    'step.claim': 'Claim, step {step}',
    'step.readingTavrisk': 'Reading the Tavrisk…',
    'step.clearing': 'Clearing what was queued ahead of the payment (step {step})…',
  },
  zh: {
    madeForOther: '这个 Tavrisk 是为另一种代币创建的。',
    alreadyFunded: '这个 Tavrisk 已有资金：上一次转入已到账。',
    notSeenYet: 'Tavrisk 已创建，但当前节点还看不到。没有转入任何资金，稍后再按一次。',
    notThisOne: '这个地址登记的不是这个 Tavrisk。没有转入任何资金。',
    ownAddress: '这是 Tavrisk 自己的地址，换一个收款地址。',
    noTavrisk: 'Monad 上没有使用这个密钥的 Tavrisk。',
    moreQueued: '领取期间，前面又有新的款项排队。资金没有丢失，重新打开 Tavrisk 就能看到现在的情况。',
    stepNotSeen: '这一步已完成，但当前节点还看不到。资金没有丢失，稍后重新打开 Tavrisk 继续。',
    changedMeanwhile: 'Tavrisk 可能在此期间有变动：别人也可能有它的密钥。先看看还剩多少，再重试。',
    'leaves.created': 'Tavrisk 已创建，里面还没有资金。',
    'leaves.cleared': '部分队列已处理，资金仍在 Tavrisk 里。',
    'step.create': '创建 Tavrisk',
    'step.creating': '正在创建 Tavrisk…',
    'step.fund': '转入资金',
    'step.claim': '领取，第 {step} 步',
    'step.readingTavrisk': '正在读取 Tavrisk…',
    'step.clearing': '正在处理前面排队的款项（第 {step} 步）…',
  },
  ja: {
    madeForOther: 'このTavriskは別のコイン用に作られたものです。',
    alreadyFunded: 'このTavriskには入金済みです。前回の送金が届いていました。',
    notSeenYet:
      'Tavriskは作成されましたが、このノードにはまだ表示されません。入金はしていません。少し待ってからもう一度押してください。',
    notThisOne: 'このアドレスに登録されているのは、このTavriskではありません。入金はしていません。',
    ownAddress: 'これはTavrisk自身のアドレスです。別の送り先を指定してください。',
    noTavrisk: 'このキーのTavriskはMonadにありません。',
    moreQueued:
      '受け取りの途中で、前に別の入金が並びました。お金は失われていません。Tavriskを開き直すと、今の状況がわかります。',
    stepNotSeen:
      'この手順は完了しましたが、ノードにはまだ表示されません。お金は失われていません。少し待ってからTavriskを開き直すと続けられます。',
    changedMeanwhile:
      'その間にTavriskの中身が変わったようです。ほかの人もキーを持っているかもしれません。残りを確認してから、もう一度試してください。',
    'leaves.created': 'Tavriskは作成済みで、中は空です。',
    'leaves.cleared': '入金待ちの一部を処理しました。お金はまだTavriskの中にあります。',
    'step.create': 'Tavriskを作成',
    'step.creating': 'Tavriskを作成中…',
    'step.fund': '入金',
    'step.claim': '受け取り：手順{step}',
    'step.readingTavrisk': 'Tavriskを読み取り中…',
    'step.clearing': '前に並んでいる入金を処理中（手順{step}）…',
  },
  ko: {
    madeForOther: '이 Tavrisk는 다른 코인용으로 만든 거예요.',
    alreadyFunded: '이 Tavrisk에는 이미 돈이 있어요. 이전 송금이 처리됐어요.',
    notSeenYet:
      'Tavrisk를 만들었지만 이 노드에는 아직 보이지 않아요. 넣은 돈은 없어요. 잠시 후 버튼을 다시 눌러 주세요.',
    notThisOne: '이 주소에 등록된 것은 이 Tavrisk가 아니에요. 넣은 돈은 없어요.',
    ownAddress: 'Tavrisk 자신의 주소예요. 다른 곳으로 보내 주세요.',
    noTavrisk: 'Monad에 이 키를 쓰는 Tavrisk가 없어요.',
    moreQueued:
      '받는 동안 앞에 다른 입금이 더 쌓였어요. 잃은 돈은 없어요. Tavrisk를 다시 열면 지금 상태를 볼 수 있어요.',
    stepNotSeen:
      '이 단계는 끝났지만 이 노드에는 아직 보이지 않아요. 잃은 돈은 없어요. 잠시 후 Tavrisk를 다시 열어 이어서 해 주세요.',
    changedMeanwhile:
      '그사이 Tavrisk가 바뀐 것 같아요. 다른 사람도 키를 가지고 있을 수 있어요. 남은 돈을 확인한 뒤 다시 시도해 주세요.',
    'leaves.created': 'Tavrisk를 만들었고, 안은 비어 있어요.',
    'leaves.cleared': '대기 중인 입금 일부를 처리했어요. 돈은 아직 Tavrisk에 있어요.',
    'step.create': 'Tavrisk 만들기',
    'step.creating': 'Tavrisk를 만드는 중…',
    'step.fund': '돈 넣기',
    'step.claim': '받기, {step}단계',
    'step.readingTavrisk': 'Tavrisk를 읽는 중…',
    'step.clearing': '앞에 쌓인 입금을 처리하는 중({step}단계)…',
  },
})
