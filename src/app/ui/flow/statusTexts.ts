import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { t: statusT, useT: useStatusT } = defineDictionary({
  en: {
    preparing: 'Checking…',
    signing: 'Signing…',
    broadcasting: 'Sending…',
    waiting: 'On its way…',
    paused: 'A step took longer than usual, so the next one hasn’t started.',
    reverted: 'It didn’t go through. Only the network fee is gone.',
    unsure: 'It may have gone through. Don’t do it again before you know.',
    pending: 'It’s waiting for the network. Don’t do it again.',
    partial: 'Only part of it went through.',
    short:
      'It went through, but less came, or more left, than you agreed to. Look at your balance before you do it again.',
  },
  zh: {
    preparing: '正在核对…',
    signing: '正在签名…',
    broadcasting: '正在转出…',
    waiting: '转账中…',
    paused: '有一步比平时慢，下一步还没有开始。',
    reverted: '交易没有完成，只扣了网络费。',
    unsure: '可能已经完成。查到结果之前，先不要重复操作。',
    pending: '正在等待网络处理，不要重复操作。',
    partial: '只完成了一部分。',
    short: '交易已完成，但到账更少或转出更多。再次操作之前，先核对余额。',
  },
  ja: {
    preparing: '確認中…',
    signing: '署名中…',
    broadcasting: '送信中…',
    waiting: '送金中…',
    paused: '前の手順に時間がかかったため、次の手順はまだ始まっていません。',
    reverted: '完了しませんでした。かかったのはネットワーク手数料だけです。',
    unsure: '完了している可能性があります。結果がわかるまで、もう一度行わないでください。',
    pending: 'ネットワークの処理を待っています。もう一度行わないでください。',
    partial: '一部だけ完了しました。',
    short:
      '完了しましたが、受け取りが少ないか、支払いが多くなりました。もう一度行う前に残高を確認してください。',
  },
  ko: {
    preparing: '확인 중…',
    signing: '서명 중…',
    broadcasting: '보내는 중…',
    waiting: '보내는 중…',
    paused: '앞 단계가 평소보다 오래 걸려서 다음 단계는 아직 시작하지 않았어요.',
    reverted: '처리되지 않았어요. 네트워크 수수료만 나갔어요.',
    unsure: '이미 처리됐을 수도 있어요. 결과가 나올 때까지 다시 하지 마세요.',
    pending: '네트워크 처리를 기다리고 있어요. 다시 하지 마세요.',
    partial: '일부만 처리됐어요.',
    short: '처리됐지만 확인한 것보다 덜 들어왔거나 더 나갔어요. 다시 하기 전에 잔액을 확인해 주세요.',
  },
})
