import { defineDictionary } from '#app/i18n/defineDictionary.ts'

/** What editions and the market both say. */
export const { useT: useSaleT } = defineDictionary({
  en: {
    'common.copies': 'Copies',
    'common.fewer': 'One copy less',
    'common.more': 'One copy more',
    'common.youHold': 'you have {n}',
    'common.heldUnread': 'your copies can’t be read',
    'common.personaShort': 'This persona has {amount} MON, which isn’t enough. Add MON under Persona.',
  },
  zh: {
    'common.copies': '份数',
    'common.fewer': '少一份',
    'common.more': '多一份',
    'common.youHold': '你有 {n} 份',
    'common.heldUnread': '读不到你持有的份数',
    'common.personaShort': '这个身份有 {amount} MON，不够支付。先在“身份”里充值 MON。',
  },
  ja: {
    'common.copies': '部数',
    'common.fewer': '1部減らす',
    'common.more': '1部増やす',
    'common.youHold': '{n}部保有',
    'common.heldUnread': '保有部数を読み取れません',
    'common.personaShort':
      'このペルソナの残高は{amount} MONで、足りません。「自分のペルソナ」でMONを追加してください。',
  },
  ko: {
    'common.copies': '부수',
    'common.fewer': '한 부 줄이기',
    'common.more': '한 부 늘리기',
    'common.youHold': '{n}부 보유',
    'common.heldUnread': '보유 부수를 읽을 수 없어요',
    'common.personaShort': '이 페르소나에는 {amount} MON이 있어서 모자라요. 페르소나에서 MON을 채워 주세요.',
  },
})
