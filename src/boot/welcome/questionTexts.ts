import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { useT: useQuestionT } = defineDictionary({
  en: {
    'welcome.restorePw': 'This backup has a password of its own',
    'welcome.restorePwPlaceholder': 'Restore password',
    'welcome.lostPw':
      'Without it, only the wallet that was created {withIt} opens, and what you imported is missing.',
    'welcome.withoutPw': 'Open without it',
    'welcome.openWallet': 'Open the wallet',
    'welcome.opening': 'Opening…',
    'welcome.emptyTitle': 'This wallet has never been used',
    'welcome.emptyBody':
      'There’s nothing in it on Monad. If you expected money here, cancel, and pick another one when your device asks.',
    'welcome.silentTitle': 'Monad doesn’t answer',
    'welcome.silentBody':
      'Your wallet may lie there as a backup. Cancel, and sign in again in a moment. What opens now may be another wallet.',
    'welcome.openIt': 'Open this wallet',
  },
  zh: {
    'welcome.restorePw': '这份备份有单独的密码',
    'welcome.restorePwPlaceholder': '恢复密码',
    'welcome.lostPw': '没有它，只能打开{withIt}创建的钱包，导入过的账户不会恢复。',
    'welcome.withoutPw': '不用密码打开',
    'welcome.openWallet': '打开钱包',
    'welcome.opening': '正在打开…',
    'welcome.emptyTitle': '这个钱包还没用过',
    'welcome.emptyBody': '它在 Monad 上没有任何资金。如果这里应该有钱，先取消，再在设备询问时选另一个。',
    'welcome.silentTitle': 'Monad 没有响应',
    'welcome.silentBody': '你的钱包可能备份在那里。先取消，稍后重新登录。现在打开的可能是另一个钱包。',
    'welcome.openIt': '打开这个钱包',
  },
  ja: {
    'welcome.restorePw': 'このバックアップには専用のパスワードがあります',
    'welcome.restorePwPlaceholder': '復元用パスワード',
    'welcome.lostPw': 'なくても、{withIt}作ったウォレットは開けます。インポートしたアカウントは戻りません。',
    'welcome.withoutPw': 'パスワードなしで開く',
    'welcome.openWallet': 'ウォレットを開く',
    'welcome.opening': '開いています…',
    'welcome.emptyTitle': 'まだ使われていないウォレットです',
    'welcome.emptyBody':
      'Monadには何もありません。資産があるはずなら、キャンセルして、端末の確認画面で別のものを選んでください。',
    'welcome.silentTitle': 'Monadから応答がありません',
    'welcome.silentBody':
      'ウォレットのバックアップがそこにあるかもしれません。キャンセルして、少し待ってからもう一度ログインしてください。今開くのは別のウォレットかもしれません。',
    'welcome.openIt': 'このウォレットを開く',
  },
  ko: {
    'welcome.restorePw': '이 백업에는 따로 정한 비밀번호가 있어요',
    'welcome.restorePwPlaceholder': '복구 비밀번호',
    'welcome.lostPw': '비밀번호가 없으면 {withIt} 만든 지갑만 열리고, 가져온 계정은 복구되지 않아요.',
    'welcome.withoutPw': '비밀번호 없이 열기',
    'welcome.openWallet': '지갑 열기',
    'welcome.opening': '여는 중…',
    'welcome.emptyTitle': '아직 쓰지 않은 지갑이에요',
    'welcome.emptyBody':
      'Monad에는 아무것도 없어요. 여기에 돈이 있어야 한다면 취소하고, 기기가 물을 때 다른 것을 골라 주세요.',
    'welcome.silentTitle': 'Monad에서 응답이 없어요',
    'welcome.silentBody':
      '지갑이 그곳에 백업되어 있을 수 있어요. 취소하고 잠시 뒤 다시 로그인해 주세요. 지금 열리는 것은 다른 지갑일 수 있어요.',
    'welcome.openIt': '이 지갑 열기',
  },
})
