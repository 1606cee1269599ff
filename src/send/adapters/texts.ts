import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { t: transferT } = defineDictionary({
  en: {
    'plan.feeTakesAll': 'The fee would take all of your {symbol}.',
    'plan.tooLittleToOpen':
      'This address hasn’t been used yet. The first payment to it has to be at least {sum}.',
    'plan.elsewhere':
      'Only {sum} can be sent. The rest of your {symbol} is in a separate place that ZELVAR can’t pay from.',
    'plan.earlierOpen':
      'Your last payment to this address may still arrive. That will be known within three minutes.',
    'note.replacesRefused':
      'You pay the fee this time, so that an earlier try that the network refused can’t go through as well.',
    'note.rent': 'They have no place for this coin yet. Opening one takes about 0.002 SOL from you, once.',
  },
  zh: {
    'plan.feeTakesAll': '你的 {symbol} 只够付网络费。',
    'plan.tooLittleToOpen': '这个地址还没有用过，第一笔转账至少要 {sum}。',
    'plan.elsewhere': '最多只能转出 {sum}。其余的 {symbol} 存放在另一处，ZELVAR 无法从那里转出。',
    'plan.earlierOpen': '上一笔转到这个地址的款项仍可能到账，三分钟内会有结果。',
    'note.replacesRefused': '这次由你支付网络费，以免之前被网络拒绝的那次操作也被执行。',
    'note.rent': '对方还没有存放这个代币的账户。开户需要从你这里支付约 0.002 SOL，只收一次。',
  },
  ja: {
    'plan.feeTakesAll': '{symbol}は手数料だけでなくなります。',
    'plan.tooLittleToOpen': 'このアドレスはまだ使われていません。最初の送金は{sum}以上にしてください。',
    'plan.elsewhere': '送れるのは{sum}までです。残りの{symbol}は別の場所にあり、ZELVARからは送れません。',
    'plan.earlierOpen': 'このアドレスへの前回の送金がまだ届く可能性があります。3分以内にわかります。',
    'note.replacesRefused':
      'ネットワークに断られた前回の送信が重ねて完了しないよう、今回は手数料を自分で支払います。',
    'note.rent': '相手はこのコインの置き場所をまだ持っていません。最初の1回だけ、約0.002 SOLがかかります。',
  },
  ko: {
    'plan.feeTakesAll': '수수료를 내면 {symbol} 잔액이 남지 않아요.',
    'plan.tooLittleToOpen': '아직 쓰인 적 없는 주소예요. 첫 송금은 {sum} 이상이어야 해요.',
    'plan.elsewhere':
      '{sum}까지만 보낼 수 있어요. 나머지 {symbol} 잔액은 ZELVAR에서 보낼 수 없는 다른 곳에 있어요.',
    'plan.earlierOpen': '이 주소로 보낸 지난 송금이 아직 도착할 수 있어요. 3분 안에 알 수 있어요.',
    'note.replacesRefused': '네트워크가 거절했던 이전 시도까지 처리되지 않도록 이번에는 수수료를 직접 내요.',
    'note.rent': '받는 사람에게 이 코인을 담을 계정이 아직 없어요. 처음 한 번만 약 0.002 SOL이 들어요.',
  },
})
