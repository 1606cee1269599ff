import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { useT: useSectionT } = defineDictionary({
  en: {
    'tabs.aria': 'Social',
    'tabs.forYou': 'For you',
    'tabs.following': 'Following',
    'tabs.news': 'News',
    'tabs.brethels': 'Brethels',
    'tabs.messages': 'Messages',
    'tabs.persona': 'Your persona',
    'age.title': 'For adults',
    'age.body':
      'Anyone can post here, and nobody checks it first. You may see adult content, strong opinions and tokens that lose their worth. Are you 18 or older?',
    'age.confirm': 'I’m 18 or older',
    'age.leave': 'Back to messages',
    'age.kept': 'Your answer stays on this device.',
  },
  zh: {
    'tabs.aria': '社交',
    'tabs.forYou': '推荐',
    'tabs.following': '关注',
    'tabs.news': '新闻',
    'tabs.brethels': 'Brethel（交易群组）',
    'tabs.messages': '消息',
    'tabs.persona': '你的身份',
    'age.title': '仅限成年人',
    'age.body':
      '任何人都能在这里发帖，发布前没有人审核。你可能会看到成人内容、激烈的观点，以及会变得一文不值的代币。你是否已满 18 岁？',
    'age.confirm': '我已满 18 岁',
    'age.leave': '返回消息',
    'age.kept': '你的回答只保存在本设备上。',
  },
  ja: {
    'tabs.aria': 'ソーシャル',
    'tabs.forYou': 'おすすめ',
    'tabs.following': 'フォロー',
    'tabs.news': 'ニュース',
    'tabs.brethels': 'Brethel（トレード仲間のグループ）',
    'tabs.messages': 'メッセージ',
    'tabs.persona': '自分のペルソナ',
    'age.title': '成人向けです',
    'age.body':
      '誰でも投稿でき、事前の確認はありません。成人向けの内容、強い意見、価値を失うトークンが表示されることがあります。18歳以上ですか？',
    'age.confirm': '18歳以上です',
    'age.leave': 'メッセージに戻る',
    'age.kept': '回答はこの端末にだけ残ります。',
  },
  ko: {
    'tabs.aria': '소셜',
    'tabs.forYou': '추천',
    'tabs.following': '팔로잉',
    'tabs.news': '뉴스',
    'tabs.brethels': 'Brethel (거래 모임)',
    'tabs.messages': '메시지',
    'tabs.persona': '내 페르소나',
    'age.title': '성인용이에요',
    'age.body':
      '누구나 글을 쓸 수 있고 미리 확인하는 사람은 없어요. 성인용 내용, 강한 의견, 가치를 잃는 토큰이 보일 수 있어요. 18세 이상인가요?',
    'age.confirm': '18세 이상이에요',
    'age.leave': '메시지로 돌아가기',
    'age.kept': '답은 이 기기에만 남아요.',
  },
})
