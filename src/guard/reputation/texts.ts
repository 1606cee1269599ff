import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { t } = defineDictionary({
  en: {
    'rep.checked.phishing': 'phishing list',
    'rep.checked.lookalike': 'look-alike domains',
    'rep.checked.age': 'domain registration date',
    'rep.listUnavailable':
      'The phishing list can’t be loaded right now, so this site wasn’t checked against it.',
    'rep.noHttps':
      'This site doesn’t use https, so anyone on the network can change what it asks you to sign.',
    'rep.unknownSite': 'ZELVAR can’t tell which site this is.',
    'rep.rawIp': 'This site is a bare IP address, not a domain name.',
    'rep.freeHost':
      'This site lives on {host}, a free hosting service that anyone can use within a minute. Genuine sites rarely ask for signatures from there.',
    'rep.punycode':
      'This address uses look-alike international characters ({host}). Phishing sites use them to imitate genuine names.',
    'rep.blocklisted':
      '{site} is on the public phishing blacklist (MetaMask eth-phishing-detect). It is a known scam site.',
    'rep.subdomainTrick': '{host} puts {target} in front of another site ({mine}). It is not {target}.',
    'rep.freeHostName': '{host} uses the name of {target} on a free hosting service. It is not {target}.',
    'rep.lookalike': '{mine} looks like {target} but isn’t. Check the address letter by letter.',
    'rep.lookalikeEnding':
      '{mine} looks like {target} with a different ending, but isn’t it. Check the address letter by letter.',
    'rep.bait':
      '{mine} combines the name of {target} with the lure “{bait}”. Most wallets are drained through fake airdrop and claim sites. It is not {target}.',
    'rep.usesName':
      '{mine} uses the name of {target} but is not {target}. Make sure this is the site you mean.',
    'rep.ageNew.today':
      'This domain was registered today. Sites that ask for signatures right after registering are how most wallets get drained.',
    'rep.ageNew.yesterday':
      'This domain was registered yesterday. Sites that ask for signatures right after registering are how most wallets get drained.',
    'rep.ageNew.days':
      'This domain was registered {days} days ago. Sites that ask for signatures right after registering are how most wallets get drained.',
    'rep.ageRecent.days': 'This domain was registered {days} days ago.',
  },
  zh: {
    'rep.checked.phishing': '钓鱼网站名单',
    'rep.checked.lookalike': '仿冒域名',
    'rep.checked.age': '域名注册日期',
    'rep.listUnavailable': '现在无法加载钓鱼网站名单，没能对照检查这个网站。',
    'rep.noHttps': '这个网站没有使用 https，同一网络上的任何人都能篡改它让你签名的内容。',
    'rep.unknownSite': '无法确定这是哪个网站。',
    'rep.rawIp': '这个网站只有 IP 地址，没有域名。',
    'rep.freeHost':
      '这个网站放在 {host} 上，这是任何人一分钟就能用上的免费托管服务。正规网站很少从这类地址请求签名。',
    'rep.punycode': '这个地址用了形似的国际字符（{host}）。钓鱼网站常用它们冒充真名。',
    'rep.blocklisted': '{site} 在公开的钓鱼网站黑名单上（MetaMask eth-phishing-detect），是已知的诈骗网站。',
    'rep.subdomainTrick': '{host} 把 {target} 放在了另一个网站（{mine}）前面，它不是 {target}。',
    'rep.freeHostName': '{host} 在免费托管服务上冒用了 {target} 的名字，它不是 {target}。',
    'rep.lookalike': '{mine} 很像 {target}，其实不是。逐个字母核对地址。',
    'rep.lookalikeEnding': '{mine} 和 {target} 只有后缀不同，但不是同一个网站。逐个字母核对地址。',
    'rep.bait':
      '{mine} 把 {target} 的名字和诱饵词“{bait}”拼在一起。多数钱包是被假空投、假领取网站盗走的。它不是 {target}。',
    'rep.usesName': '{mine} 用了 {target} 的名字，但不是 {target}。确认这是你要找的网站。',
    'rep.ageNew.today': '这个域名是今天注册的。刚注册就要求签名，是最常见的盗币手法。',
    'rep.ageNew.yesterday': '这个域名是昨天注册的。刚注册就要求签名，是最常见的盗币手法。',
    'rep.ageNew.days': '这个域名是 {days} 天前注册的。刚注册就要求签名，是最常见的盗币手法。',
    'rep.ageRecent.days': '这个域名是 {days} 天前注册的。',
  },
  ja: {
    'rep.checked.phishing': 'フィッシングリスト',
    'rep.checked.lookalike': 'よく似たドメイン',
    'rep.checked.age': 'ドメインの登録日',
    'rep.listUnavailable': 'フィッシングリストを読み込めないため、照合していません。',
    'rep.noHttps': 'httpsを使っていないため、通信経路の誰でも署名の内容を書き換えられます。',
    'rep.unknownSite': 'どのサイトかわかりません。',
    'rep.rawIp': 'ドメイン名ではなく、IPアドレスだけのサイトです。',
    'rep.freeHost':
      '誰でもすぐ使える無料ホスティング{host}上のサイトです。本物のサイトがここから署名を求めることはまれです。',
    'rep.punycode':
      '見た目の似た国際文字を使ったアドレスです（{host}）。フィッシングサイトがよく使う手口です。',
    'rep.blocklisted':
      '{site}は公開のフィッシングリスト（MetaMask eth-phishing-detect）に載っている詐欺サイトです。',
    'rep.subdomainTrick':
      '{host}は別のサイト（{mine}）の前に{target}を付けています。{target}ではありません。',
    'rep.freeHostName': '{host}は無料ホスティングで{target}の名前を使っています。{target}ではありません。',
    'rep.lookalike': '{mine}は{target}によく似た別のサイトです。アドレスを1文字ずつ確認してください。',
    'rep.lookalikeEnding':
      '{mine}は{target}と末尾が違う別のサイトです。アドレスを1文字ずつ確認してください。',
    'rep.bait':
      '{mine}は{target}の名前に誘い文句「{bait}」を付けています。盗難の多くは偽のエアドロップや受け取りサイトで起きます。{target}ではありません。',
    'rep.usesName':
      '{mine}は{target}の名前を使っていますが、{target}ではありません。目的のサイトか確認してください。',
    'rep.ageNew.today':
      'このドメインは今日登録されました。登録直後に署名を求めるのは、最も多い盗難の手口です。',
    'rep.ageNew.yesterday':
      'このドメインは昨日登録されました。登録直後に署名を求めるのは、最も多い盗難の手口です。',
    'rep.ageNew.days':
      'このドメインは{days}日前に登録されました。登録直後に署名を求めるのは、最も多い盗難の手口です。',
    'rep.ageRecent.days': 'このドメインは{days}日前に登録されました。',
  },
  ko: {
    'rep.checked.phishing': '피싱 목록',
    'rep.checked.lookalike': '유사 도메인',
    'rep.checked.age': '도메인 등록일',
    'rep.listUnavailable': '지금 피싱 목록을 불러올 수 없어서 대조하지 못했어요.',
    'rep.noHttps': 'https를 쓰지 않아서 네트워크에 있는 누구나 서명할 내용을 바꿀 수 있어요.',
    'rep.unknownSite': '어떤 사이트인지 알 수 없어요.',
    'rep.rawIp': '도메인 없이 IP 주소만 있는 사이트예요.',
    'rep.freeHost':
      '누구나 바로 쓸 수 있는 무료 호스팅 {host}에 있는 사이트예요. 진짜 사이트는 이런 주소에서 서명을 잘 요청하지 않아요.',
    'rep.punycode':
      '비슷하게 생긴 국제 문자를 쓴 주소예요({host}). 피싱 사이트가 진짜 이름을 흉내 낼 때 써요.',
    'rep.blocklisted':
      '{site} 사이트는 공개 피싱 차단 목록(MetaMask eth-phishing-detect)에 있는 사기 사이트예요.',
    'rep.subdomainTrick':
      '{host} 주소는 다른 사이트({mine}) 앞에 {target} 이름을 붙였어요. {target} 사이트가 아니에요.',
    'rep.freeHostName':
      '{host} 주소는 무료 호스팅에서 {target}의 이름을 쓰고 있어요. {target} 사이트가 아니에요.',
    'rep.lookalike':
      '{mine} 사이트는 {target} 사이트와 비슷하지만 다른 곳이에요. 주소를 한 글자씩 확인해 주세요.',
    'rep.lookalikeEnding':
      '{mine} 사이트는 {target} 사이트와 끝부분이 다른 별개의 곳이에요. 주소를 한 글자씩 확인해 주세요.',
    'rep.bait':
      '{mine} 사이트는 {target}의 이름에 미끼 단어(“{bait}”)를 붙였어요. 지갑 탈취는 대부분 가짜 에어드롭 사이트에서 일어나요. {target} 사이트가 아니에요.',
    'rep.usesName':
      '{mine} 사이트는 {target}의 이름을 쓰지만 {target} 사이트가 아니에요. 찾던 곳이 맞는지 확인해 주세요.',
    'rep.ageNew.today':
      '오늘 등록된 도메인이에요. 등록하자마자 서명을 요청하는 건 가장 흔한 탈취 수법이에요.',
    'rep.ageNew.yesterday':
      '어제 등록된 도메인이에요. 등록하자마자 서명을 요청하는 건 가장 흔한 탈취 수법이에요.',
    'rep.ageNew.days':
      '{days}일 전에 등록된 도메인이에요. 등록하자마자 서명을 요청하는 건 가장 흔한 탈취 수법이에요.',
    'rep.ageRecent.days': '{days}일 전에 등록된 도메인이에요.',
  },
})
