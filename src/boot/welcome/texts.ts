import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { useT: useWelcomeT } = defineDictionary({
  en: {
    'welcome.restorePw': 'This backup has a password of its own',
    'welcome.restorePwPlaceholder': 'Restore password',
    'welcome.openWallet': 'Open the wallet',
    'welcome.opening': 'Opening…',
    'err.wrongRestorePw': 'That restore password doesn’t open the backup.',
    'err.backupCheck':
      'Monad didn’t answer, so a backup of this {name} may be missing here. To get it, turn on “{Name} on any device” in the settings later.',
    'welcome.createWith': 'Create {withIt}',
    'welcome.signInWith': 'Sign in {withIt}',
    'welcome.emptyTitle': 'This wallet has never been used',
    'welcome.emptyBody':
      'The passkey you picked opens it, but there’s nothing in it on Monad. If you expected money here, cancel and pick another passkey.',
    'welcome.silentTitle': 'Monad doesn’t answer',
    'welcome.silentBody':
      'Your wallet may lie there as a backup. Cancel, and sign in again in a moment. What opens now is this passkey’s own wallet, which may be another one.',
    'welcome.openIt': 'Open this wallet',
    'restore.button': 'Restore a backup file',
    'restore.invalid': 'This file didn’t open. Nothing was changed.',
    'err.createPasskey': 'No wallet was made. Try again, or create one with a written phrase.',
    'err.noPasskey': 'No passkey answered. Try again, or use your recovery phrase.',
    'welcome.moreWays': 'More ways in',
    'welcome.pair': 'Pair a device',
    'welcome.createPhrase': 'Create with a written phrase',
  },
  zh: {
    'welcome.restorePw': '这份备份有单独的密码',
    'welcome.restorePwPlaceholder': '恢复密码',
    'welcome.openWallet': '打开钱包',
    'welcome.opening': '正在打开…',
    'err.wrongRestorePw': '恢复密码不对，打不开这份备份。',
    'err.backupCheck':
      'Monad 没有响应，{name}的备份可能没有恢复。稍后在设置中开启“在任何设备上使用{Name}”，即可找回。',
    'welcome.createWith': '{withIt}创建钱包',
    'welcome.signInWith': '{withIt}登录',
    'welcome.emptyTitle': '这个钱包还没用过',
    'welcome.emptyBody':
      '你选的通行密钥会打开它，但它在 Monad 上没有任何资金。如果这里应该有钱，取消后换一个通行密钥。',
    'welcome.silentTitle': 'Monad 没有响应',
    'welcome.silentBody':
      '你的钱包可能备份在那里。先取消，稍后重新登录。现在打开的是这个通行密钥自己的钱包，可能是另一个。',
    'welcome.openIt': '打开这个钱包',
    'restore.button': '用备份文件恢复',
    'restore.invalid': '这个文件打不开，没有任何改动。',
    'err.createPasskey': '没有创建钱包。重试一次，或改用手写助记词创建。',
    'err.noPasskey': '没有通行密钥响应。重试一次，或使用助记词。',
    'welcome.moreWays': '其他方式',
    'welcome.pair': '配对设备',
    'welcome.createPhrase': '用手写助记词创建',
  },
  ja: {
    'welcome.restorePw': 'このバックアップには専用のパスワードがあります',
    'welcome.restorePwPlaceholder': '復元用パスワード',
    'welcome.openWallet': 'ウォレットを開く',
    'welcome.opening': '開いています…',
    'err.wrongRestorePw': '復元用パスワードが違うため、バックアップを開けません。',
    'err.backupCheck':
      'Monadから応答がなく、{name}のバックアップがここに戻っていない可能性があります。あとで設定の「どの端末でも{Name}」をオンにすると戻ります。',
    'welcome.createWith': '{withIt}ウォレットを作成',
    'welcome.signInWith': '{withIt}ログイン',
    'welcome.emptyTitle': 'まだ使われていないウォレットです',
    'welcome.emptyBody':
      '選んだパスキーで開きますが、Monadには何もありません。資産があるはずなら、キャンセルして別のパスキーを選んでください。',
    'welcome.silentTitle': 'Monadから応答がありません',
    'welcome.silentBody':
      'ウォレットのバックアップがそこにあるかもしれません。キャンセルして、少し待ってからもう一度ログインしてください。今開くのはこのパスキー自体のウォレットで、別のものかもしれません。',
    'welcome.openIt': 'このウォレットを開く',
    'restore.button': 'バックアップファイルから復元',
    'restore.invalid': 'このファイルは開けませんでした。何も変わっていません。',
    'err.createPasskey':
      'ウォレットは作成されていません。もう一度試すか、紙に書くフレーズで作成してください。',
    'err.noPasskey': 'パスキーから応答がありません。もう一度試すか、リカバリーフレーズを使ってください。',
    'welcome.moreWays': 'ほかの方法',
    'welcome.pair': '端末をペアリング',
    'welcome.createPhrase': '紙に書くフレーズで作成',
  },
  ko: {
    'welcome.restorePw': '이 백업에는 따로 정한 비밀번호가 있어요',
    'welcome.restorePwPlaceholder': '복구 비밀번호',
    'welcome.openWallet': '지갑 열기',
    'welcome.opening': '여는 중…',
    'err.wrongRestorePw': '복구 비밀번호가 맞지 않아 백업을 열 수 없어요.',
    'err.backupCheck':
      'Monad에서 응답이 없어서 {name} 백업이 복구되지 않았을 수 있어요. 나중에 설정에서 ‘어느 기기에서나 {Name}’을 켜면 되찾을 수 있어요.',
    'welcome.createWith': '{withIt} 지갑 만들기',
    'welcome.signInWith': '{withIt} 로그인',
    'welcome.emptyTitle': '아직 쓰지 않은 지갑이에요',
    'welcome.emptyBody':
      '고른 패스키로 열리지만 Monad에는 아무것도 없어요. 여기에 돈이 있어야 한다면 취소하고 다른 패스키를 골라 주세요.',
    'welcome.silentTitle': 'Monad에서 응답이 없어요',
    'welcome.silentBody':
      '지갑이 그곳에 백업되어 있을 수 있어요. 취소하고 잠시 뒤 다시 로그인해 주세요. 지금 열리는 것은 이 패스키 자체의 지갑이고, 다른 지갑일 수 있어요.',
    'welcome.openIt': '이 지갑 열기',
    'restore.button': '백업 파일로 복구하기',
    'restore.invalid': '이 파일은 열리지 않았어요. 바뀐 것은 없어요.',
    'err.createPasskey': '지갑을 만들지 않았어요. 다시 시도하거나 종이에 적는 문구로 만들어 주세요.',
    'err.noPasskey': '패스키에서 응답이 없어요. 다시 시도하거나 복구 문구를 사용해 주세요.',
    'welcome.moreWays': '다른 방법',
    'welcome.pair': '기기 페어링',
    'welcome.createPhrase': '종이에 적는 문구로 만들기',
  },
})
