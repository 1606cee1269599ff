import { defineDictionary } from '#app/i18n/defineDictionary.ts'

/** What the turn says to the person in the model's place. */
export const { t: turnT } = defineDictionary({
  en: {
    ownAddress: 'Your address on {network}: {address}',
    ownEvmAddress: 'Your address on Monad, Ethereum, Base and every other EVM network: {address}',
    needOne: 'I can set that up — I just need one more thing: {list}.',
    needMore: 'I can set that up — I just need a bit more: {list}.',
    alreadyLookedUp: 'I already looked that up and have nothing new — ask me about it a different way.',
    gaveUp: "I looked several things up but couldn't finish — ask me again, a little more specifically.",
    toolOff:
      "That needs the {tool} tool, which is switched off or not part of this wallet, so I didn't use it.",
  },
  zh: {
    ownAddress: '你在 {network} 上的地址：{address}',
    ownEvmAddress: '你在 Monad、Ethereum、Base 和其他 EVM 网络上的地址：{address}',
    needOne: '我可以帮你准备，只是还差一项：{list}。',
    needMore: '我可以帮你准备，只是还需要一些信息：{list}。',
    alreadyLookedUp: '这个我已经查过了，没有新的结果。换一种问法。',
    gaveUp: '我查了几项，但没能完成。再问一次，说得具体一些。',
    toolOff: '这需要 {tool} 工具，但它已关闭或这个钱包不提供，所以我没有使用。',
  },
  ja: {
    ownAddress: '{network}のアドレス：{address}',
    ownEvmAddress: 'Monad、Ethereum、Baseなど、すべてのEVMネットワークのアドレス：{address}',
    needOne: '準備できます。あと1つだけ教えてください：{list}。',
    needMore: '準備できます。もう少し教えてください：{list}。',
    alreadyLookedUp: 'それはすでに調べましたが、新しい情報はありません。別の聞き方を試してください。',
    gaveUp: 'いくつか調べましたが、完了できませんでした。もう少し具体的に聞いてください。',
    toolOff: '{tool}ツールが必要ですが、オフになっているかこのウォレットにないため、使いませんでした。',
  },
  ko: {
    ownAddress: '{network} 주소: {address}',
    ownEvmAddress: 'Monad, Ethereum, Base와 다른 모든 EVM 네트워크의 주소: {address}',
    needOne: '준비할 수 있어요. 한 가지만 더 알려 주세요: {list}.',
    needMore: '준비할 수 있어요. 조금만 더 알려 주세요: {list}.',
    alreadyLookedUp: '이미 찾아봤지만 새로운 내용은 없어요. 다른 방식으로 물어봐 주세요.',
    gaveUp: '몇 가지를 찾아봤지만 끝내지 못했어요. 조금 더 구체적으로 다시 물어봐 주세요.',
    toolOff: '{tool} 도구가 필요하지만 꺼져 있거나 이 지갑에 없어서 사용하지 않았어요.',
  },
})
