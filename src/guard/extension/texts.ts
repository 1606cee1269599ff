import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { useT: useExtSitesT } = defineDictionary({
  en: {
    'shared.connectedSites': 'Connected sites',
    'extSites.none': 'No site is connected through the extension.',
    'extSites.noAccounts': 'Sees no account',
  },
  zh: {
    'shared.connectedSites': '已连接的网站',
    'extSites.none': '没有网站通过扩展程序连接。',
    'extSites.noAccounts': '看不到任何账户',
  },
  ja: {
    'shared.connectedSites': '接続中のサイト',
    'extSites.none': '拡張機能で接続しているサイトはありません。',
    'extSites.noAccounts': 'アカウントは見えていません',
  },
  ko: {
    'shared.connectedSites': '연결된 사이트',
    'extSites.none': '확장 프로그램으로 연결된 사이트가 없어요.',
    'extSites.noAccounts': '보이는 계정 없음',
  },
})
