import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { useT: useWelcomeT } = defineDictionary({
  en: {
    'err.wrongRestorePw': 'That restore password doesn’t open the backup.',
    'err.backupCheck':
      'Monad didn’t answer, so a backup of this {name} may be missing here. To get it, turn on “{Name} on any device” in the settings later.',
    'welcome.createWith': 'Create {withIt}',
    'welcome.signInWith': 'Sign in {withIt}',
    'restore.button': 'Restore a backup file',
    'restore.invalid': 'This file didn’t open. Nothing was changed.',
    'err.createPasskey': 'No wallet was made. Try again, or create one with a written phrase.',
    'err.noPasskey': 'No wallet was opened. Try again, or use your recovery phrase.',
    'err.missingPasskey':
      'This device may not have your passkey. Your recovery phrase opens the wallet, too.',
    'welcome.moreWays': 'More ways in',
    'welcome.pair': 'Pair a device',
    'welcome.createPhrase': 'Create with a written phrase',
  },
  zh: {
    'err.wrongRestorePw': '恢复密码不对，打不开这份备份。',
    'err.backupCheck':
      'Monad 没有响应，{name}的备份可能没有恢复。稍后在设置中开启“在任何设备上使用{Name}”，即可找回。',
    'welcome.createWith': '{withIt}创建钱包',
    'welcome.signInWith': '{withIt}登录',
    'restore.button': '用备份文件恢复',
    'restore.invalid': '这个文件打不开，没有任何改动。',
    'err.createPasskey': '没有创建钱包。重试一次，或改用手写助记词创建。',
    'err.noPasskey': '没有打开钱包。重试一次，或使用助记词。',
    'err.missingPasskey': '这台设备上可能没有你的通行密钥。用助记词也能打开钱包。',
    'welcome.moreWays': '其他方式',
    'welcome.pair': '配对设备',
    'welcome.createPhrase': '用手写助记词创建',
  },
  ja: {
    'err.wrongRestorePw': '復元用パスワードが違うため、バックアップを開けません。',
    'err.backupCheck':
      'Monadから応答がなく、{name}のバックアップがここに戻っていない可能性があります。あとで設定の「どの端末でも{Name}」をオンにすると戻ります。',
    'welcome.createWith': '{withIt}ウォレットを作成',
    'welcome.signInWith': '{withIt}ログイン',
    'restore.button': 'バックアップファイルから復元',
    'restore.invalid': 'このファイルは開けませんでした。何も変わっていません。',
    'err.createPasskey':
      'ウォレットは作成されていません。もう一度試すか、紙に書くフレーズで作成してください。',
    'err.noPasskey': 'ウォレットは開いていません。もう一度試すか、リカバリーフレーズを使ってください。',
    'err.missingPasskey':
      'この端末にはパスキーがない可能性があります。リカバリーフレーズでもウォレットを開けます。',
    'welcome.moreWays': 'ほかの方法',
    'welcome.pair': '端末をペアリング',
    'welcome.createPhrase': '紙に書くフレーズで作成',
  },
  ko: {
    'err.wrongRestorePw': '복구 비밀번호가 맞지 않아 백업을 열 수 없어요.',
    'err.backupCheck':
      'Monad에서 응답이 없어서 {name} 백업이 복구되지 않았을 수 있어요. 나중에 설정에서 ‘어느 기기에서나 {Name}’을 켜면 되찾을 수 있어요.',
    'welcome.createWith': '{withIt} 지갑 만들기',
    'welcome.signInWith': '{withIt} 로그인',
    'restore.button': '백업 파일로 복구하기',
    'restore.invalid': '이 파일은 열리지 않았어요. 바뀐 것은 없어요.',
    'err.createPasskey': '지갑을 만들지 않았어요. 다시 시도하거나 종이에 적는 문구로 만들어 주세요.',
    'err.noPasskey': '지갑을 열지 못했어요. 다시 시도하거나 복구 문구를 사용해 주세요.',
    'err.missingPasskey': '이 기기에는 패스키가 없을 수도 있어요. 복구 문구로도 지갑을 열 수 있어요.',
    'welcome.moreWays': '다른 방법',
    'welcome.pair': '기기 페어링',
    'welcome.createPhrase': '종이에 적는 문구로 만들기',
  },
})
