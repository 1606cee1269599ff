import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { useT: useNearSendT } = defineDictionary({
  en: {
    'send.recipientLabel': 'To',
    'send.recipientPlaceholder': 'name.near or 64 characters',
    'send.invalid': 'That isn’t a NEAR account.',
    'send.noteNative': 'A little NEAR stays in your account, for its storage.',
    'send.unread': 'Your NEAR balance isn’t known right now.',
    'send.noteToken': 'The network fee is paid in NEAR.',
    'send.createsAccount': 'This account has never been used on NEAR. Your payment opens it.',
    'send.registers':
      'They have never held this coin. The fee includes {amount} NEAR to register them for it.',
  },
  zh: {
    'send.recipientLabel': '收款人',
    'send.recipientPlaceholder': 'name.near 或 64 位字符',
    'send.invalid': '这不是 NEAR 账户。',
    'send.noteNative': '账户里会留下少量 NEAR 作为存储押金。',
    'send.unread': '现在还不知道你的 NEAR 余额。',
    'send.noteToken': '网络费用 NEAR 支付。',
    'send.createsAccount': '这个账户还没有在 NEAR 上使用过，这笔转账会开通它。',
    'send.registers': '对方还没有持有过这个代币，费用里包含为其登记的 {amount} NEAR。',
  },
  ja: {
    'send.recipientLabel': '送り先',
    'send.recipientPlaceholder': 'name.near または64文字',
    'send.invalid': 'NEARのアカウントではありません。',
    'send.noteNative': 'ストレージ用に、少額のNEARがアカウントに残ります。',
    'send.unread': 'NEARの残高は、今はわかりません。',
    'send.noteToken': 'ネットワーク手数料はNEARで払います。',
    'send.createsAccount': 'このアカウントはNEARでまだ使われていません。この送金で開設されます。',
    'send.registers':
      '相手はこのコインを持ったことがありません。手数料には登録のための{amount} NEARが含まれます。',
  },
  ko: {
    'send.recipientLabel': '받는 사람',
    'send.recipientPlaceholder': 'name.near 또는 64자',
    'send.invalid': 'NEAR 계정이 아니에요.',
    'send.noteNative': '저장 공간용으로 NEAR가 조금 계정에 남아요.',
    'send.unread': '지금은 NEAR 잔액을 알 수 없어요.',
    'send.noteToken': '네트워크 수수료는 NEAR로 내요.',
    'send.createsAccount': 'NEAR에서 쓰인 적 없는 계정이에요. 이번 송금으로 열려요.',
    'send.registers': '상대가 이 코인을 가진 적이 없어요. 수수료에 등록 비용 {amount} NEAR가 들어 있어요.',
  },
})
