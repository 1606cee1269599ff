import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { useT: useFriendsT } = defineDictionary({
  en: {
    'fr.title': 'Friends',
    'fr.yourCard': 'Your card',
    'fr.shareAddr': 'Share it, and they can send you money.',
    'fr.saved': 'People you pay',
    'fr.pay': 'Pay',
    'fr.paySomeone': 'Pay someone',
    'fr.request': 'Request money',
    'fr.none': 'Whoever you pay can be kept here under a name.',
  },
  zh: {
    'fr.title': '朋友',
    'fr.yourCard': '你的名片',
    'fr.shareAddr': '分享出去，朋友就能给你转账。',
    'fr.saved': '常用联系人',
    'fr.pay': '转账',
    'fr.paySomeone': '转账给朋友',
    'fr.request': '发起收款',
    'fr.none': '转过账的人可以存个名字，放在这里。',
  },
  ja: {
    'fr.title': '友だち',
    'fr.yourCard': '受け取りカード',
    'fr.shareAddr': '共有すると、友だちから送金してもらえます。',
    'fr.saved': '連絡先',
    'fr.pay': '送る',
    'fr.paySomeone': '誰かに送る',
    'fr.request': '請求する',
    'fr.none': '送った相手に名前をつけて、ここに保存できます。',
  },
  ko: {
    'fr.title': '친구',
    'fr.yourCard': '내 카드',
    'fr.shareAddr': '공유하면 친구가 돈을 보낼 수 있어요.',
    'fr.saved': '연락처',
    'fr.pay': '보내기',
    'fr.paySomeone': '친구에게 보내기',
    'fr.request': '요청하기',
    'fr.none': '돈을 보낸 사람을 이름으로 저장해 둘 수 있어요.',
  },
})
