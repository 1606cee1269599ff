import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { t: intakeT } = defineDictionary({
  en: {
    linkChose: 'The link chose this coin. If you didn’t come from your own alert, don’t buy it.',
    accountGone: 'This alert belongs to an account that isn’t in this wallet.',
  },
  zh: {
    linkChose: '这种币是链接指定的。如果你不是从自己的提醒进来的，不要买入。',
    accountGone: '这条提醒属于不在此钱包中的账户。',
  },
  ja: {
    linkChose:
      'このコインはリンクが指定したものです。自分のアラートから開いたのでなければ、購入しないでください。',
    accountGone: 'このアラートのアカウントは、このウォレットにありません。',
  },
  ko: {
    linkChose: '이 코인은 링크가 정한 거예요. 내 알림에서 연 게 아니라면 사지 마세요.',
    accountGone: '이 알림의 계정은 이 지갑에 없어요.',
  },
})
