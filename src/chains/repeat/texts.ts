import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { useT: useRepeatT } = defineDictionary({
  en: {
    open: 'You sent {sum} there at {time}, and it may still arrive',
    arrived: 'You sent {sum} there at {time}, and it arrived',
    receipt: 'Receipt',
    another: 'This is another payment of {sum}.',
    missing: 'Check the earlier payment, then tick the box.',
    overtaken: 'The same payment was started elsewhere in the meantime. Look at it before you send again.',
  },
  zh: {
    open: '你在 {time} 已向这里转出 {sum}，可能仍会到账',
    arrived: '你在 {time} 已向这里转出 {sum}，并已到账',
    receipt: '凭证',
    another: '这是另一笔 {sum} 的付款。',
    missing: '先核对之前的付款，再勾选确认。',
    overtaken: '同一笔付款刚刚在别处发出。再次转账前先看一下。',
  },
  ja: {
    open: '{time}に同じ宛先へ{sum}を送っています。まだ届く可能性があります',
    arrived: '{time}に同じ宛先へ{sum}を送り、届いています',
    receipt: '控え',
    another: 'これは別の{sum}の送金です。',
    missing: '前の送金を確認してから、チェックを入れてください。',
    overtaken: '同じ送金が別の場所で始まっています。もう一度送る前に確認してください。',
  },
  ko: {
    open: '{time}에 같은 곳으로 {sum} 송금을 보냈고, 아직 도착할 수 있어요',
    arrived: '{time}에 같은 곳으로 보낸 {sum} 송금이 도착했어요',
    receipt: '영수증',
    another: '이번은 다른 {sum} 송금이에요.',
    missing: '이전 송금을 확인한 뒤 확인란을 선택해 주세요.',
    overtaken: '그사이 같은 송금이 다른 곳에서 시작됐어요. 다시 보내기 전에 확인해 주세요.',
  },
})
