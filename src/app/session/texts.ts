/*
 * Holds, in four languages, what the person is told after the wallet was removed, could not be
 * removed fully or could not be replaced. sessionT looks a text up by its key.
 */
import { defineDictionary } from '#app/i18n/defineDictionary.ts'

/**
 * vaultLeft and recordsLeft must not be mixed up: with the first the vault is still stored and
 * another try is needed, with the second the keys are gone and only records remain. wallet.test.ts
 * looks for parts of the English wording, so a change has to be made in both.
 */
export const { t: sessionT } = defineDictionary({
  en: {
    'wallet.wiped':
      'Too many wrong passwords: the wallet was removed from this device. Your recovery phrase brings it back.',
    'wallet.vaultLeft': 'The wallet is still on this device: it couldn’t be removed. Try again.',
    'wallet.recordsLeft':
      'The keys are gone from this device, but some records stayed. Delete this site’s data in your browser.',
    'wallet.notReplaced':
      'The backup couldn’t be stored, so nothing was replaced. Your wallet is still on this device.',
  },
  zh: {
    'wallet.wiped': '密码错误次数过多，钱包已从本设备移除。用助记词可以恢复。',
    'wallet.vaultLeft': '钱包还在本设备上，未能移除。再试一次。',
    'wallet.recordsLeft': '私钥已从本设备移除，但还留有一些记录。在浏览器中删除这个网站的数据即可清除。',
    'wallet.notReplaced': '备份无法保存，没有替换任何内容。原来的钱包还在本设备上。',
  },
  ja: {
    'wallet.wiped':
      'パスワードの誤りが続いたため、ウォレットをこの端末から削除しました。リカバリーフレーズで復元できます。',
    'wallet.vaultLeft': 'ウォレットを削除できず、この端末に残っています。もう一度試してください。',
    'wallet.recordsLeft':
      '鍵はこの端末から削除しましたが、一部の記録が残っています。ブラウザでこのサイトのデータを削除してください。',
    'wallet.notReplaced':
      'バックアップを保存できず、何も置き換えていません。元のウォレットはこの端末に残っています。',
  },
  ko: {
    'wallet.wiped': '비밀번호를 여러 번 틀려서 이 기기에서 지갑을 삭제했어요. 복구 문구로 복구할 수 있어요.',
    'wallet.vaultLeft': '지갑을 삭제하지 못해서 이 기기에 남아 있어요. 다시 시도해 주세요.',
    'wallet.recordsLeft':
      '키는 이 기기에서 삭제했지만 일부 기록이 남아 있어요. 브라우저에서 이 사이트의 데이터를 삭제해 주세요.',
    'wallet.notReplaced':
      '백업을 저장하지 못해서 아무것도 바꾸지 않았어요. 원래 지갑은 이 기기에 그대로 있어요.',
  },
})
