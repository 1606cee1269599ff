import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { useT: useLockT } = defineDictionary({
  en: {
    'lock.unlockPasskey': 'Unlock {withIt}',
    'lock.orPassword': 'or with your password',
    'lock.passkeyFailed': 'That didn’t open this wallet. Use your password.',
    'lock.passkeyAgain': 'That didn’t open this wallet. Try again.',
    'lock.lost': 'Can’t unlock it?',
    'forgot.step.passkey': '<b>First try to unlock it {withIt}.</b> That takes no password.',
    'ios.title': 'This device can be read by web pages',
    'ios.darksword':
      'Its system, version {label}, has a hole that is being used: a page can take what apps keep, the wallet’s locked keys too.',
    'ios.other':
      'Its system, version {label}, has known holes: a page can take what apps keep, the wallet’s locked keys too.',
    'ios.update': 'Update it before you unlock: <b>Settings, General, Software Update</b>.',
    'ios.explain':
      'Your keys stay locked until you type the password. Until the update, ZELVAR asks for it on every visit.',
    'ios.continue': 'Continue without updating',
    'lock.title': 'Locked, and only you have the key',
    'lock.rules': 'Your stops and other rules are watched only while the wallet is open.',
    'lock.unlock': 'Unlock',
    'lock.unlocking': 'Unlocking…',
    'lock.forgot': 'Forgot your password?',
    'forgot.body': 'Nobody can reset it. The wallet itself is not lost:',
    'forgot.step.find':
      '<b>Find your recovery phrase.</b> It brings back the accounts that were made from it: the first at once, the others with “Add an account”. Accounts from a private key or another phrase come back only with those, or with a backup.',
    'forgot.step.fresh':
      '<b>Remove the wallet from this device,</b> then enter the phrase and choose a new password.',
    'forgot.ack': 'I have the recovery phrase. Without it the money is gone.',
    'forgot.remove': 'Remove from this device',
    'forgot.removing': 'Removing…',
    'forgot.keep': 'Keep the wallet',
  },
  zh: {
    'lock.unlockPasskey': '{withIt}解锁',
    'lock.orPassword': '或输入密码',
    'lock.passkeyFailed': '没能打开这个钱包，改用密码。',
    'lock.passkeyAgain': '没能打开这个钱包，再试一次。',
    'lock.lost': '打不开？',
    'forgot.step.passkey': '<b>先{withIt}解锁。</b>不用密码也能打开钱包。',
    'ios.title': '网页可能读取这台设备的内容',
    'ios.darksword':
      '系统版本 {label} 有一个正被利用的漏洞：网页能拿走应用保存的内容，包括钱包里锁着的私钥。',
    'ios.other': '系统版本 {label} 有已知漏洞：网页能拿走应用保存的内容，包括钱包里锁着的私钥。',
    'ios.update': '解锁前先更新：<b>设置、通用、软件更新</b>。',
    'ios.explain': '输入密码之前，私钥一直锁着。更新之前，每次打开都要输入密码。',
    'ios.continue': '不更新，继续',
    'lock.title': '已锁定，钥匙只在你手里',
    'lock.rules': '只有钱包打开时，才会监控止损等规则。',
    'lock.unlock': '解锁',
    'lock.unlocking': '正在解锁…',
    'lock.forgot': '忘记密码？',
    'forgot.body': '没有人能重置密码，但钱包没有丢：',
    'forgot.step.find':
      '<b>找到你的助记词。</b>它能找回由它创建的账户：第一个会直接出现，其他的点“添加账户”。用私钥或其他助记词导入的账户，只能用原来的私钥、助记词或备份找回。',
    'forgot.step.fresh': '<b>从本设备移除钱包，</b>再输入助记词，设置新密码。',
    'forgot.ack': '我有助记词。没有它，资金就找不回来了。',
    'forgot.remove': '从本设备移除',
    'forgot.removing': '正在移除…',
    'forgot.keep': '保留钱包',
  },
  ja: {
    'lock.unlockPasskey': '{withIt}ロック解除',
    'lock.orPassword': 'またはパスワードで',
    'lock.passkeyFailed': '開けませんでした。パスワードを使ってください。',
    'lock.passkeyAgain': '開けませんでした。もう一度お試しください。',
    'lock.lost': '開けないとき',
    'forgot.step.passkey': '<b>まず{withIt}ロックを解除します。</b>パスワードがなくても開きます。',
    'ios.title': 'この端末はウェブページに読まれるおそれがあります',
    'ios.darksword':
      'システムのバージョン{label}には、悪用されている弱点があります。ページが、アプリの保存内容を持ち出せます。ロックされたウォレットの鍵も含まれます。',
    'ios.other':
      'システムのバージョン{label}には、知られている弱点があります。ページが、アプリの保存内容を持ち出せます。ロックされたウォレットの鍵も含まれます。',
    'ios.update': 'ロック解除の前に更新してください：<b>設定、一般、ソフトウェアアップデート</b>。',
    'ios.explain':
      '鍵は、パスワードを入力するまでロックされています。更新するまでは、開くたびにパスワードが必要です。',
    'ios.continue': '更新せずに続ける',
    'lock.title': 'ロック中。開けるのは持ち主だけ',
    'lock.rules': '損切りなどのルールを監視するのは、ウォレットを開いている間だけです。',
    'lock.unlock': 'ロック解除',
    'lock.unlocking': 'ロック解除中…',
    'lock.forgot': 'パスワードを忘れたとき',
    'forgot.body': 'パスワードは誰にも再設定できませんが、ウォレットは失われていません。',
    'forgot.step.find':
      '<b>リカバリーフレーズを用意します。</b>そこから作ったアカウントが戻ります。最初の1つはすぐに、ほかは「アカウントを追加」で戻ります。秘密鍵や別のフレーズからインポートしたものは、それ自体かバックアップでしか戻りません。',
    'forgot.step.fresh':
      '<b>この端末からウォレットを削除し、</b>フレーズを入力して新しいパスワードを決めます。',
    'forgot.ack': 'リカバリーフレーズが手元にあります。ないと、資産は戻りません。',
    'forgot.remove': 'この端末から削除',
    'forgot.removing': '削除中…',
    'forgot.keep': '削除しない',
  },
  ko: {
    'lock.unlockPasskey': '{withIt} 잠금 해제',
    'lock.orPassword': '또는 비밀번호로',
    'lock.passkeyFailed': '열리지 않았어요. 비밀번호를 사용해 주세요.',
    'lock.passkeyAgain': '열리지 않았어요. 다시 시도해 주세요.',
    'lock.lost': '열 수 없나요?',
    'forgot.step.passkey': '<b>먼저 {withIt} 잠금을 풀어 보세요.</b> 비밀번호 없이도 지갑이 열려요.',
    'ios.title': '웹페이지가 이 기기를 읽을 수 있어요',
    'ios.darksword':
      '시스템 버전 {label}에는 악용되고 있는 취약점이 있어요. 웹페이지가 앱에 저장된 내용을 가져갈 수 있고, 잠긴 지갑 키도 포함돼요.',
    'ios.other':
      '시스템 버전 {label}에는 알려진 취약점이 있어요. 웹페이지가 앱에 저장된 내용을 가져갈 수 있고, 잠긴 지갑 키도 포함돼요.',
    'ios.update': '잠금을 풀기 전에 업데이트해 주세요: <b>설정, 일반, 소프트웨어 업데이트</b>.',
    'ios.explain':
      '비밀번호를 입력하기 전까지 키는 잠겨 있어요. 업데이트하기 전에는 열 때마다 비밀번호가 필요해요.',
    'ios.continue': '업데이트하지 않고 계속하기',
    'lock.title': '잠겨 있어요. 열쇠는 나에게만 있어요',
    'lock.rules': '손절 같은 규칙은 지갑이 열려 있는 동안에만 지켜봐요.',
    'lock.unlock': '잠금 해제',
    'lock.unlocking': '잠금 해제 중…',
    'lock.forgot': '비밀번호를 잊었나요?',
    'forgot.body': '비밀번호는 아무도 재설정할 수 없어요. 하지만 지갑은 잃어버리지 않았어요.',
    'forgot.step.find':
      '<b>복구 문구를 찾아 주세요.</b> 그 문구로 만든 계정이 돌아와요. 첫 번째는 바로, 나머지는 ‘계정 추가하기’로 되찾아요. 개인 키나 다른 복구 문구로 가져온 계정은 그 키나 문구, 또는 백업으로만 되찾을 수 있어요.',
    'forgot.step.fresh': '<b>이 기기에서 지갑을 삭제한 다음</b> 문구를 입력하고 새 비밀번호를 정해 주세요.',
    'forgot.ack': '복구 문구가 있어요. 없으면 돈을 잃게 돼요.',
    'forgot.remove': '이 기기에서 삭제',
    'forgot.removing': '삭제 중…',
    'forgot.keep': '지갑 그대로 두기',
  },
})
