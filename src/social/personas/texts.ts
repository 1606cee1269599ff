import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { t } = defineDictionary({
  en: {
    noFee: 'The network did not give a fee. Try again in a moment.',
    feeTooHigh:
      'The network fee is far above normal right now, so nothing was sent. Try again later, or check your Monad RPC setting.',
    nothingToWithdraw: 'This persona has nothing to withdraw after gas.',
    personaShort: 'This persona does not hold enough MON for that. Add MON under Persona and try again.',
  },
  zh: {
    noFee: '网络没有给出费用。稍后再试。',
    feeTooHigh: '网络费用远高于平时，所以没有发送。稍后再试，或检查 Monad 的节点设置。',
    nothingToWithdraw: '扣除费用后，这个身份没有可取出的余额。',
    personaShort: '这个身份的 MON 不够。先在“身份”里充值 MON，再试一次。',
  },
  ja: {
    noFee: 'ネットワークから手数料を取得できませんでした。少し待ってからもう一度試してください。',
    feeTooHigh:
      'ネットワーク手数料がいつもよりはるかに高いため、何も送っていません。あとで試すか、設定でMonadのノードを確認してください。',
    nothingToWithdraw: '手数料を引くと、このペルソナから引き出せる残高はありません。',
    personaShort:
      'このペルソナのMONが足りません。「自分のペルソナ」でMONを追加してから、もう一度試してください。',
  },
  ko: {
    noFee: '네트워크가 수수료를 알려 주지 않았어요. 잠시 후 다시 시도해 주세요.',
    feeTooHigh:
      '네트워크 수수료가 평소보다 훨씬 높아서 아무것도 보내지 않았어요. 나중에 다시 시도하거나 Monad 노드 설정을 확인해 주세요.',
    nothingToWithdraw: '수수료를 빼면 이 페르소나에서 꺼낼 잔액이 없어요.',
    personaShort: '이 페르소나의 MON이 부족해요. 페르소나에서 MON을 채운 뒤 다시 시도해 주세요.',
  },
})
