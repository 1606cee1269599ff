import { defineDictionary } from '#app/i18n/defineDictionary.ts'

const { useT } = defineDictionary({
  en: { wallet: 'Wallet {number}', imported: 'Imported' },
  zh: { wallet: '钱包 {number}', imported: '已导入' },
  ja: { wallet: 'ウォレット{number}', imported: 'インポート済み' },
  ko: { wallet: '지갑 {number}', imported: '가져온 계정' },
})

/** A wallet's name for the screen. The key ring stores its default names in English; any other name stays. */
export function useWalletName(): (walletName: string) => string {
  const t = useT()
  return (name) => {
    const number = /^Wallet (\d+)$/.exec(name)?.[1]
    if (number) return t('wallet', { number })
    return name === 'Imported' ? t('imported') : name
  }
}
