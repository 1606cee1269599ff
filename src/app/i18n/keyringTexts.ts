// The key ring, and the passkeys beside it, refuse in English sentences: a worker has no dictionaries.

import type { UserError } from '#lib/UserError.ts'

import { defineDictionary } from './defineDictionary.ts'

/** What they say, word for word. */
export const KEYRING_SENTENCES = {
  phrase: 'Invalid recovery phrase',
  walletExists: 'A wallet already exists on this device',
  passwordShort: 'Password must be at least 10 characters',
  backupPasswordShort: 'Backup password must be at least 12 characters',
  walletKnown: 'That wallet is already imported',
  accountKnown: 'That account is already imported',
  noKey: 'Not a valid EVM (hex) or Solana (base58) private key',
  solanaKeyLength: 'Invalid Solana key length',
  onlyAccount: "Can't remove your only account",
  locked: 'Wallet is locked',
  noBackup: 'Not a ZELVAR vault backup',
  strangeBackup:
    'This vault asks for key-derivation settings outside what ZELVAR allows — it was not made by ZELVAR, or it is damaged.',
  backupTooLarge: 'This wallet is too large to back up to a passkey (too many wallets or keys).',
  otherPasskey: 'This passkey could not open the backup.',
  passkeyWithoutSecret: "This passkey can't hold a wallet secret (no PRF or largeBlob).",
  devicePasskeys: `This device's built-in passkeys can't hold a wallet. At the prompt pick Google Password Manager or "Use a phone" — or use Pair a device.`,
  noPasskeyUnlock: "Passkey unlock isn't set up on this device.",
  noPasskeyWallet: 'No passkey account on this device.',
  passkeyUnusable: "This device's passkey record is unusable. Sign in with your recovery phrase instead.",
  unconfirmed: 'The Face ID / fingerprint check was cancelled or failed, so nothing was signed.',
  settingsUnread: "ZELVAR couldn't read your security settings, so nothing was signed. Reload and try again.",
  nobodyToAsk:
    'Require Face ID to sign is on, but this device has no passkey for this wallet, so nothing was signed. Turn passkey unlock back on, or turn off Require Face ID in Settings.',
  accountControl:
    'Refusing to sign: this message would give whoever asked control of your account. ZELVAR never needs a website to sign this.',
  tooSlow: 'Signing took too long and was stopped. Nothing was sent. Try again.',
} as const

const { t } = defineDictionary({
  en: {
    phrase: 'That isn’t a recovery phrase. Check each word and their order.',
    phraseWord: 'Word {n} isn’t one that recovery phrases use. Check how it’s written.',
    phraseShort: 'One word is missing: these are {n}.',
    phraseLength: 'These are {n} words. A recovery phrase has 12 or 24.',
    walletExists: 'There’s already a wallet on this device.',
    passwordShort: 'The password needs at least 10 characters.',
    backupPasswordShort: 'The backup’s password needs at least 12 characters.',
    walletKnown: 'That wallet is already imported.',
    accountKnown: 'That account is already imported.',
    noKey: 'That isn’t an EVM or Solana private key.',
    solanaKeyLength: 'That Solana private key has the wrong length.',
    onlyAccount: 'Your only account can’t be removed.',
    locked: 'The wallet is locked.',
    noBackup: 'This file isn’t a ZELVAR backup.',
    strangeBackup: 'This backup is damaged, or ZELVAR didn’t make it.',
    backupTooLarge: 'There are too many wallets or keys for a passkey backup.',
    otherPasskey: 'This passkey doesn’t open the backup.',
    passkeyWithoutSecret: 'This passkey can’t hold a wallet. Use another one.',
    devicePasskeys:
      'This device’s built-in passkeys can’t hold a wallet. When you’re asked, pick Google Password Manager or “Use a phone”, or use Pair a device.',
    noPasskeyUnlock: 'Unlocking with a passkey isn’t set up on this device yet.',
    noPasskeyWallet: 'This device has no wallet made from a passkey.',
    passkeyUnusable: 'This device’s record of the passkey can’t be used. Use your recovery phrase instead.',
    unconfirmed: 'The check was canceled or failed, so nothing was signed or shown.',
    settingsUnread:
      'Your security settings couldn’t be read, so nothing was signed. Reload the page and try again.',
    nobodyToAsk:
      'Signing needs your passkey, but this device has none for this wallet, so nothing was signed. In Settings, turn passkey unlock back on, or turn that check off.',
    accountControl: KEYRING_SENTENCES.accountControl,
    tooSlow: 'Signing took too long and was stopped. Nothing was sent. Try again.',
  },
  zh: {
    phrase: '这些单词不是有效的助记词，检查每个单词和顺序。',
    phraseWord: '助记词里不会有第 {n} 个单词，检查一下拼写。',
    phraseShort: '少了一个单词，这里有 {n} 个。',
    phraseLength: '这里有 {n} 个单词，助记词是 12 个或 24 个。',
    walletExists: '这台设备上已经有一个钱包。',
    passwordShort: '密码至少要 10 个字符。',
    backupPasswordShort: '备份密码至少要 12 个字符。',
    walletKnown: '这个钱包已经导入了。',
    accountKnown: '这个账户已经导入了。',
    noKey: '这不是有效的 EVM 或 Solana 私钥。',
    solanaKeyLength: '这个 Solana 私钥的长度不对。',
    onlyAccount: '唯一的账户不能移除。',
    locked: '钱包已锁定。',
    noBackup: '这个文件不是 ZELVAR 的备份。',
    strangeBackup: '这份备份已损坏，或者不是 ZELVAR 生成的。',
    backupTooLarge: '钱包或私钥太多，通行密钥备份放不下。',
    otherPasskey: '这个通行密钥打不开这份备份。',
    passkeyWithoutSecret: '这个通行密钥无法保存钱包，换一个试试。',
    devicePasskeys: '这台设备自带的通行密钥无法保存钱包。弹出提示时，选择 Google 密码管理工具或“使用手机”。',
    noPasskeyUnlock: '这台设备还没有设置通行密钥解锁。',
    noPasskeyWallet: '这台设备上没有用通行密钥创建的钱包。',
    passkeyUnusable: '这台设备上的通行密钥记录无法使用，改用助记词。',
    unconfirmed: '身份验证已取消或没有通过，所以没有签名，也没有显示内容。',
    settingsUnread: '安全设置读取失败，所以没有签名。刷新页面后再试。',
    nobodyToAsk:
      '签名前需要验证通行密钥，但这台设备上没有这个钱包的通行密钥，所以没有签名。在设置中重新开启通行密钥解锁，或者关闭签名前的验证。',
    accountControl: '签名后，对方就能控制你的账户。任何网站都不需要这种签名。',
    tooSlow: '签名用时过长，已经停止，什么都没有转出。再试一次。',
  },
  ja: {
    phrase: 'リカバリーフレーズになっていません。単語と順番を確かめてください。',
    phraseWord: '{n}番目は、リカバリーフレーズにない単語です。つづりを確かめてください。',
    phraseShort: '単語が1つ足りません。入力したのは{n}個です。',
    phraseLength: '入力した単語は{n}個です。リカバリーフレーズは12個か24個です。',
    walletExists: 'この端末には、すでにウォレットがあります。',
    passwordShort: 'パスワードは10文字以上必要です。',
    backupPasswordShort: 'バックアップのパスワードは12文字以上必要です。',
    walletKnown: 'そのウォレットはすでにインポートされています。',
    accountKnown: 'そのアカウントはすでにインポートされています。',
    noKey: 'EVMまたはSolanaの秘密鍵ではありません。',
    solanaKeyLength: 'このSolanaの秘密鍵は、長さが違います。',
    onlyAccount: '最後のアカウントは削除できません。',
    locked: 'ウォレットはロックされています。',
    noBackup: 'このファイルはZELVARのバックアップではありません。',
    strangeBackup: 'このバックアップは壊れているか、ZELVARで作られたものではありません。',
    backupTooLarge: 'ウォレットか秘密鍵が多すぎて、パスキーにバックアップできません。',
    otherPasskey: 'このパスキーでは、バックアップを開けません。',
    passkeyWithoutSecret: 'このパスキーにはウォレットを保存できません。別のパスキーを使ってください。',
    devicePasskeys:
      'この端末に内蔵のパスキーには、ウォレットを保存できません。表示される画面で、Googleパスワードマネージャーか「スマートフォンを使う」を選ぶか、端末のペアリングを使ってください。',
    noPasskeyUnlock: 'この端末では、パスキーでのロック解除がまだ設定されていません。',
    noPasskeyWallet: 'この端末には、パスキーから作られたウォレットがありません。',
    passkeyUnusable: 'この端末のパスキーの記録は使えません。代わりにリカバリーフレーズを使ってください。',
    unconfirmed: '本人確認がキャンセルされたか失敗したため、署名も表示もしていません。',
    settingsUnread:
      '安全の設定を読み込めなかったため、署名していません。ページを再読み込みして、もう一度試してください。',
    nobodyToAsk:
      '署名の前にパスキーで確認する設定ですが、この端末にはこのウォレットのパスキーがないため、署名していません。設定でパスキーでのロック解除をオンに戻すか、署名前の確認をオフにしてください。',
    accountControl: '署名すると、相手にアカウントを乗っ取られます。この署名を必要とするサイトはありません。',
    tooSlow: '署名に時間がかかりすぎたため、止めました。何も送られていません。もう一度試してください。',
  },
  ko: {
    phrase: '복구 문구가 아니에요. 단어와 순서를 확인해 주세요.',
    phraseWord: '{n}번째는 복구 문구에 쓰이지 않는 단어예요. 철자를 확인해 주세요.',
    phraseShort: '단어 하나가 빠졌어요. 입력한 단어는 {n}개예요.',
    phraseLength: '입력한 단어는 {n}개예요. 복구 문구는 단어가 12개나 24개예요.',
    walletExists: '이 기기에 이미 지갑이 있어요.',
    passwordShort: '비밀번호는 10자 이상이어야 해요.',
    backupPasswordShort: '백업 비밀번호는 12자 이상이어야 해요.',
    walletKnown: '그 지갑은 이미 가져왔어요.',
    accountKnown: '그 계정은 이미 가져왔어요.',
    noKey: 'EVM이나 Solana의 개인 키가 아니에요.',
    solanaKeyLength: '이 Solana 개인 키는 길이가 맞지 않아요.',
    onlyAccount: '하나뿐인 계정은 삭제할 수 없어요.',
    locked: '지갑이 잠겨 있어요.',
    noBackup: '이 파일은 ZELVAR 백업이 아니에요.',
    strangeBackup: '이 백업은 손상됐거나 ZELVAR에서 만든 것이 아니에요.',
    backupTooLarge: '지갑이나 개인 키가 너무 많아서 패스키로 백업할 수 없어요.',
    otherPasskey: '이 패스키로는 백업을 열 수 없어요.',
    passkeyWithoutSecret: '이 패스키에는 지갑을 저장할 수 없어요. 다른 패스키를 사용해 주세요.',
    devicePasskeys:
      '이 기기에 내장된 패스키에는 지갑을 저장할 수 없어요. 화면이 뜨면 Google 비밀번호 관리자나 “휴대전화 사용”을 고르거나, 기기 페어링을 사용해 주세요.',
    noPasskeyUnlock: '이 기기에는 아직 패스키 잠금 해제가 설정돼 있지 않아요.',
    noPasskeyWallet: '이 기기에는 패스키로 만든 지갑이 없어요.',
    passkeyUnusable: '이 기기의 패스키 기록은 쓸 수 없어요. 대신 복구 문구를 사용해 주세요.',
    unconfirmed: '본인 확인이 취소됐거나 실패해서 서명하거나 보여주지 않았어요.',
    settingsUnread: '안전 설정을 읽지 못해서 서명하지 않았어요. 페이지를 새로고침하고 다시 시도해 주세요.',
    nobodyToAsk:
      '서명 전에 패스키로 확인하게 돼 있지만, 이 기기에 이 지갑의 패스키가 없어서 서명하지 않았어요. 설정에서 패스키 잠금 해제를 다시 켜거나 서명 전 확인을 꺼 주세요.',
    accountControl: '서명하면 상대가 계정을 차지하게 돼요. 이런 서명이 필요한 사이트는 없어요.',
    tooSlow: '서명이 너무 오래 걸려서 멈췄어요. 보낸 것은 없어요. 다시 시도해 주세요.',
  },
})

export function keyringText({ message, code }: UserError): string | undefined {
  const keys = Object.keys(KEYRING_SENTENCES) as (keyof typeof KEYRING_SENTENCES)[]
  const key = keys.find((one) => KEYRING_SENTENCES[one] === message)
  const [, which, n] = /^(words?)-(\d+)$/.exec(code ?? '') ?? []
  if (key === 'phrase' && n) {
    const isShort = n === '11' || n === '23'
    return t(which === 'word' ? 'phraseWord' : isShort ? 'phraseShort' : 'phraseLength', { n })
  }
  return key && t(key)
}
