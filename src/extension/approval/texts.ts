import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { t, useT: useExtT } = defineDictionary({
  en: {
    'ext.title.connect': 'Connect',
    'ext.title.tx': 'Transaction',
    'ext.title.sign': 'Signature',
    'ext.expired': 'This request no longer waits. Look at the site before you try again there.',
    'ext.settingsUnreadableHere':
      'Your wallet’s settings can’t be read here, so nothing can be approved. Reject this and open ZELVAR itself.',
    'ext.noAccount':
      'There is no account in this wallet yet. Open ZELVAR from the browser’s bar and set it up.',
    'ext.noSolana': 'This account has no Solana address.',
    'ext.noNetwork': 'Unsupported network (chain {n}). Add it in the wallet first.',
    'ext.unsupported': 'ZELVAR doesn’t support {method} here.',
    'ext.unlockTitle': 'Unlock ZELVAR',
    'ext.unlockBody': '{site} has a request. You will see it before anything is signed.',
    'ext.unlock': 'Unlock',
    'ext.wrongPassword': 'That isn’t the password. Try again.',
  },
  zh: {
    'ext.title.connect': '连接',
    'ext.title.tx': '交易',
    'ext.title.sign': '签名',
    'ext.expired': '这个请求已不在等待中。重试之前，先看一下那个网站。',
    'ext.settingsUnreadableHere': '这里读不到钱包设置，所以不能同意任何请求。拒绝它，直接打开 ZELVAR。',
    'ext.noAccount': '这个钱包还没有账户。从浏览器工具栏打开 ZELVAR 进行设置。',
    'ext.noSolana': '这个账户没有 Solana 地址。',
    'ext.noNetwork': '不支持这个网络（编号 {n}）。先在钱包里添加。',
    'ext.unsupported': 'ZELVAR 在这里不支持 {method}。',
    'ext.unlockTitle': '解锁 ZELVAR',
    'ext.unlockBody': '{site} 发来一个请求。签名之前你会先看到它。',
    'ext.unlock': '解锁',
    'ext.wrongPassword': '密码不对，再试一次。',
  },
  ja: {
    'ext.title.connect': '接続',
    'ext.title.tx': '取引',
    'ext.title.sign': '署名',
    'ext.expired': 'このリクエストはもう有効ではありません。やり直す前にサイトを確認してください。',
    'ext.settingsUnreadableHere':
      'ウォレットの設定を読み込めないため、承認できません。拒否して、ZELVARを直接開いてください。',
    'ext.noAccount':
      'このウォレットにはまだアカウントがありません。ブラウザのバーからZELVARを開いて設定してください。',
    'ext.noSolana': 'このアカウントにはSolanaアドレスがありません。',
    'ext.noNetwork': '未対応のネットワーク（番号{n}）です。先にウォレットで追加してください。',
    'ext.unsupported': 'ここでは{method}に対応していません。',
    'ext.unlockTitle': 'ZELVARのロックを解除',
    'ext.unlockBody': '{site}からリクエストがあります。署名の前に内容を確認できます。',
    'ext.unlock': 'ロック解除',
    'ext.wrongPassword': 'パスワードが違います。もう一度試してください。',
  },
  ko: {
    'ext.title.connect': '연결',
    'ext.title.tx': '거래',
    'ext.title.sign': '서명',
    'ext.expired': '이 요청은 이제 대기 중이 아니에요. 다시 시도하기 전에 사이트를 확인해 주세요.',
    'ext.settingsUnreadableHere':
      '여기서는 지갑 설정을 읽을 수 없어서 승인할 수 없어요. 거절한 뒤 ZELVAR를 직접 열어 주세요.',
    'ext.noAccount': '이 지갑에는 아직 계정이 없어요. 브라우저 도구 모음에서 ZELVAR를 열어 설정해 주세요.',
    'ext.noSolana': '이 계정에는 Solana 주소가 없어요.',
    'ext.noNetwork': '지원하지 않는 네트워크예요({n}). 먼저 지갑에 추가해 주세요.',
    'ext.unsupported': '여기서는 {method} 메서드를 지원하지 않아요.',
    'ext.unlockTitle': 'ZELVAR 잠금 해제',
    'ext.unlockBody': '{site}의 요청이 있어요. 서명하기 전에 내용을 볼 수 있어요.',
    'ext.unlock': '잠금 해제',
    'ext.wrongPassword': '비밀번호가 맞지 않아요. 다시 시도해 주세요.',
  },
})
