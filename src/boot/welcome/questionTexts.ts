import { defineDictionary } from '#app/i18n/defineDictionary.ts'

/** What only the question before a passkey's wallet says. */
export const { useT: useQuestionT } = defineDictionary({
  en: {
    'welcome.restorePw': 'This backup has a password of its own',
    'welcome.restorePwPlaceholder': 'Restore password',
    'welcome.lostPw':
      'Without it, only a wallet that was created with this passkey opens, and what you imported is missing.',
    'welcome.withoutPw': 'Open without it',
    'welcome.openWallet': 'Open the wallet',
    'welcome.opening': 'Opening…',
    'welcome.emptyTitle': 'This wallet has never been used',
    'welcome.emptyBody':
      'The passkey you picked opens it, but there’s nothing in it on Monad. If you expected money here, cancel and pick another passkey.',
    'welcome.silentTitle': 'Monad doesn’t answer',
    'welcome.silentBody':
      'Your wallet may lie there as a backup. Cancel, and sign in again in a moment. What opens now is this passkey’s own wallet, which may be another one.',
    'welcome.openIt': 'Open this wallet',
  },
  zh: {
    'welcome.restorePw': '这份备份有单独的密码',
    'welcome.restorePwPlaceholder': '恢复密码',
    'welcome.lostPw': '没有它，只能打开由这个通行密钥创建的钱包，导入过的账户不会恢复。',
    'welcome.withoutPw': '不用密码打开',
    'welcome.openWallet': '打开钱包',
    'welcome.opening': '正在打开…',
    'welcome.emptyTitle': '这个钱包还没用过',
    'welcome.emptyBody':
      '你选的通行密钥会打开它，但它在 Monad 上没有任何资金。如果这里应该有钱，取消后换一个通行密钥。',
    'welcome.silentTitle': 'Monad 没有响应',
    'welcome.silentBody':
      '你的钱包可能备份在那里。先取消，稍后重新登录。现在打开的是这个通行密钥自己的钱包，可能是另一个。',
    'welcome.openIt': '打开这个钱包',
  },
  ja: {
    'welcome.restorePw': 'このバックアップには専用のパスワードがあります',
    'welcome.restorePwPlaceholder': '復元用パスワード',
    'welcome.lostPw':
      'なくても、このパスキーから作ったウォレットは開けます。インポートしたアカウントは戻りません。',
    'welcome.withoutPw': 'パスワードなしで開く',
    'welcome.openWallet': 'ウォレットを開く',
    'welcome.opening': '開いています…',
    'welcome.emptyTitle': 'まだ使われていないウォレットです',
    'welcome.emptyBody':
      '選んだパスキーで開きますが、Monadには何もありません。資産があるはずなら、キャンセルして別のパスキーを選んでください。',
    'welcome.silentTitle': 'Monadから応答がありません',
    'welcome.silentBody':
      'ウォレットのバックアップがそこにあるかもしれません。キャンセルして、少し待ってからもう一度ログインしてください。今開くのはこのパスキー自体のウォレットで、別のものかもしれません。',
    'welcome.openIt': 'このウォレットを開く',
  },
  ko: {
    'welcome.restorePw': '이 백업에는 따로 정한 비밀번호가 있어요',
    'welcome.restorePwPlaceholder': '복구 비밀번호',
    'welcome.lostPw': '비밀번호가 없으면 이 패스키로 만든 지갑만 열리고, 가져온 계정은 복구되지 않아요.',
    'welcome.withoutPw': '비밀번호 없이 열기',
    'welcome.openWallet': '지갑 열기',
    'welcome.opening': '여는 중…',
    'welcome.emptyTitle': '아직 쓰지 않은 지갑이에요',
    'welcome.emptyBody':
      '고른 패스키로 열리지만 Monad에는 아무것도 없어요. 여기에 돈이 있어야 한다면 취소하고 다른 패스키를 골라 주세요.',
    'welcome.silentTitle': 'Monad에서 응답이 없어요',
    'welcome.silentBody':
      '지갑이 그곳에 백업되어 있을 수 있어요. 취소하고 잠시 뒤 다시 로그인해 주세요. 지금 열리는 것은 이 패스키 자체의 지갑이고, 다른 지갑일 수 있어요.',
    'welcome.openIt': '이 지갑 열기',
  },
})
