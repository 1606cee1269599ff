/*
 * Holds the sentences for the first screens in English, Chinese, Japanese and Korean, and exports
 * a hook that looks them up by key. DoubtfulWallet takes its title, body and button from here,
 * while usePasskeyWays takes the two err sentences as fallbacks for failed passkey work. The four
 * languages carry the same keys, so a new sentence has to be added to each of them.
 */
import { defineDictionary } from '#app/i18n/defineDictionary.ts'

/**
 * The place of {withIt} differs by language: it follows the verb in English but comes first in the
 * other three. Chinese and Japanese leave no space after it, so the inserted words must bring any
 * joining they need. With "with a passkey", the English button reads "Create with a passkey".
 */
export const { useT: useWelcomeT } = defineDictionary({
  en: {
    'welcome.createWith': 'Create {withIt}',
    'welcome.signInWith': 'Sign in {withIt}',
    'welcome.emptyTitle': 'This wallet has never been used',
    'welcome.emptyBody':
      'The passkey you picked opens it, but there’s nothing in it on Monad. If you expected money here, cancel and pick another passkey.',
    'welcome.openIt': 'Open this wallet',
    'restore.button': 'Restore a backup file',
    'restore.invalid': 'This file didn’t open. Nothing was changed.',
    'err.createPasskey': 'No wallet was made. Try again, or create one with a written phrase.',
    'err.noPasskey': 'No passkey answered. Try again, or use your recovery phrase.',
    'welcome.moreWays': 'More ways in',
    'welcome.createPhrase': 'Create with a written phrase',
  },
  zh: {
    'welcome.createWith': '{withIt}创建钱包',
    'welcome.signInWith': '{withIt}登录',
    'welcome.emptyTitle': '这个钱包还没用过',
    'welcome.emptyBody':
      '你选的通行密钥会打开它，但它在 Monad 上没有任何资金。如果这里应该有钱，取消后换一个通行密钥。',
    'welcome.openIt': '打开这个钱包',
    'restore.button': '用备份文件恢复',
    'restore.invalid': '这个文件打不开，没有任何改动。',
    'err.createPasskey': '没有创建钱包。重试一次，或改用手写助记词创建。',
    'err.noPasskey': '没有通行密钥响应。重试一次，或使用助记词。',
    'welcome.moreWays': '其他方式',
    'welcome.createPhrase': '用手写助记词创建',
  },
  ja: {
    'welcome.createWith': '{withIt}ウォレットを作成',
    'welcome.signInWith': '{withIt}ログイン',
    'welcome.emptyTitle': 'まだ使われていないウォレットです',
    'welcome.emptyBody':
      '選んだパスキーで開きますが、Monadには何もありません。資産があるはずなら、キャンセルして別のパスキーを選んでください。',
    'welcome.openIt': 'このウォレットを開く',
    'restore.button': 'バックアップファイルから復元',
    'restore.invalid': 'このファイルは開けませんでした。何も変わっていません。',
    'err.createPasskey':
      'ウォレットは作成されていません。もう一度試すか、紙に書くフレーズで作成してください。',
    'err.noPasskey': 'パスキーから応答がありません。もう一度試すか、リカバリーフレーズを使ってください。',
    'welcome.moreWays': 'ほかの方法',
    'welcome.createPhrase': '紙に書くフレーズで作成',
  },
  ko: {
    'welcome.createWith': '{withIt} 지갑 만들기',
    'welcome.signInWith': '{withIt} 로그인',
    'welcome.emptyTitle': '아직 쓰지 않은 지갑이에요',
    'welcome.emptyBody':
      '고른 패스키로 열리지만 Monad에는 아무것도 없어요. 여기에 돈이 있어야 한다면 취소하고 다른 패스키를 골라 주세요.',
    'welcome.openIt': '이 지갑 열기',
    'restore.button': '백업 파일로 복구하기',
    'restore.invalid': '이 파일은 열리지 않았어요. 바뀐 것은 없어요.',
    'err.createPasskey': '지갑을 만들지 않았어요. 다시 시도하거나 종이에 적는 문구로 만들어 주세요.',
    'err.noPasskey': '패스키가 응답하지 않아요. 다시 시도하거나 복구 문구를 사용해 주세요.',
    'welcome.moreWays': '다른 방법',
    'welcome.createPhrase': '종이에 적는 문구로 만들기',
  },
})
