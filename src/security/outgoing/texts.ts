import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { t: outgoingT } = defineDictionary({
  en: {
    phrase:
      'That’s a recovery phrase, so it wasn’t sent: whoever reads it can take all the money. Nobody who asks for it is a friend.',
    ourName: 'Leave ZELVAR’s name out: nobody is shown what carries it.',
  },
  zh: {
    phrase: '这里有助记词，所以没有发出：谁看到它，谁就能转走全部资金。索要助记词的人都不是朋友。',
    ourName: '去掉 ZELVAR 这个名字：带有它的内容不会显示给任何人。',
  },
  ja: {
    phrase:
      'リカバリーフレーズが入っているため、送りませんでした。読んだ人は資産をすべて持ち出せます。聞いてくる人は味方ではありません。',
    ourName: 'ZELVARという名前は入れないでください。入っていると、誰にも表示されません。',
  },
  ko: {
    phrase:
      '복구 문구가 들어 있어서 보내지 않았어요. 이걸 읽은 사람은 돈을 모두 가져갈 수 있어요. 복구 문구를 묻는 사람은 친구가 아니에요.',
    ourName: 'ZELVAR라는 이름은 빼 주세요. 들어 있으면 아무에게도 보이지 않아요.',
  },
})
