import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { useT: useUnsearchedT } = defineDictionary({
  en: {
    one: 'Some coins on {network} may be missing: its explorer doesn’t answer.',
    other: 'Some coins on {count} networks may be missing: their explorers don’t answer.',
    'off.one': '{network} is switched off in the settings. What you have there isn’t shown.',
    'off.other': '{count} networks are switched off in the settings. What you have there isn’t shown.',
    private: 'Privacy mode is on, so what you have in Bitcoin and on other networks isn’t read.',
    expected: 'Did you expect money? Check the words and their order.',
  },
  zh: {
    one: '{network} 上的部分代币可能没有显示：区块浏览器没有响应。',
    other: '{count} 个网络上的部分代币可能没有显示：区块浏览器没有响应。',
    'off.one': '{network} 已在设置中关闭，那里的资产没有显示。',
    'off.other': '{count} 个网络已在设置中关闭，那里的资产没有显示。',
    private: '隐私模式已开启，不会读取 Bitcoin 等其他网络上的资产。',
    expected: '本该有钱吗？检查助记词和它们的顺序。',
  },
  ja: {
    one: '{network}のコインの一部が表示されていない可能性があります。ブロックエクスプローラーから応答がありません。',
    other:
      '{count}個のネットワークのコインの一部が表示されていない可能性があります。ブロックエクスプローラーから応答がありません。',
    'off.one': '{network}は設定でオフになっています。そこにある資産は表示されません。',
    'off.other': '{count}個のネットワークが設定でオフになっています。そこにある資産は表示されません。',
    private: 'プライバシーモードのため、Bitcoinなどほかのネットワークにある資産は読み取りません。',
    expected: 'お金があるはずなら、リカバリーフレーズの単語と順番を確かめてください。',
  },
  ko: {
    one: '{network}의 일부 코인이 빠져 있을 수 있어요. 블록 탐색기에서 응답이 없어요.',
    other: '네트워크 {count}개의 일부 코인이 빠져 있을 수 있어요. 블록 탐색기에서 응답이 없어요.',
    'off.one': '{network} 네트워크가 설정에서 꺼져 있어요. 거기 있는 자산은 보이지 않아요.',
    'off.other': '네트워크 {count}개가 설정에서 꺼져 있어요. 거기 있는 자산은 보이지 않아요.',
    private: '프라이버시 모드가 켜져 있어서 Bitcoin 등 다른 네트워크에 있는 자산은 읽지 않아요.',
    expected: '있던 돈이 안 보이나요? 복구 문구의 단어와 순서를 확인해 주세요.',
  },
})
