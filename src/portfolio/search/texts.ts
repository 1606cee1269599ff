import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { useT: useSearchT } = defineDictionary({
  en: {
    'search.placeholder': 'Find a coin by name or address',
    'search.searching': 'Searching…',
    'search.none': 'No coin matches that. A contract address also finds very small ones.',
    'search.private':
      'Privacy mode is on, so no market is asked. Only your own and well-known coins are found.',
    'search.youHold': 'you hold {amount}',
    'search.stock': 'stock',
    'search.added': 'Added',
    'search.viaIntents': 'Through NEAR Intents',
    'search.elsewhere': 'Coins of other networks',
    'search.elsewhereNote': 'Bitcoin, XRP and more, through NEAR Intents',
  },
  zh: {
    'search.placeholder': '按名称或地址查找代币',
    'search.searching': '正在搜索…',
    'search.none': '没有符合的代币。用合约地址也能找到很小的代币。',
    'search.private': '隐私模式已开启，不会查询行情，只能找到你持有的和常见的代币。',
    'search.youHold': '持有 {amount}',
    'search.stock': '股票',
    'search.added': '已添加',
    'search.viaIntents': '通过 NEAR Intents',
    'search.elsewhere': '其他网络的代币',
    'search.elsewhereNote': 'Bitcoin、XRP 等，通过 NEAR Intents',
  },
  ja: {
    'search.placeholder': '名前かアドレスでコインを探す',
    'search.searching': '検索中…',
    'search.none': '該当するコインがありません。小さなコインはコントラクトアドレスで探せます。',
    'search.private':
      'プライバシーモードのため、市場には問い合わせません。保有中のコインと主要なコインだけが見つかります。',
    'search.youHold': '保有 {amount}',
    'search.stock': '株式',
    'search.added': '追加済み',
    'search.viaIntents': 'NEAR Intents経由',
    'search.elsewhere': 'ほかのネットワークのコイン',
    'search.elsewhereNote': 'BitcoinやXRPなど、NEAR Intents経由',
  },
  ko: {
    'search.placeholder': '이름이나 주소로 코인 찾기',
    'search.searching': '찾는 중…',
    'search.none': '맞는 코인이 없어요. 작은 코인은 컨트랙트 주소로 찾을 수 있어요.',
    'search.private': '프라이버시 모드라서 시장에 묻지 않아요. 보유한 코인과 잘 알려진 코인만 찾아요.',
    'search.youHold': '{amount} 보유',
    'search.stock': '주식',
    'search.added': '추가됨',
    'search.viaIntents': 'NEAR Intents 경유',
    'search.elsewhere': '다른 네트워크의 코인',
    'search.elsewhereNote': 'Bitcoin, XRP 등, NEAR Intents 경유',
  },
})
