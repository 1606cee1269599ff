import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { useT: useAmountT } = defineDictionary({
  en: {
    'shared.allMax': 'All of it',
    'shared.specificAmount': 'Type an amount',
    'amount.usdLabel': 'Amount in dollars',
    'amount.noPrice': 'There’s no price for {symbol} right now.',
    'amount.enterInSymbol': 'Type the amount in {symbol}',
    'amount.enterInUsd': 'Type the amount in dollars',
    'amount.sends': '<amt>{amount}</amt>, at {price} a <sym>{symbol}</sym>',
    'amount.tooSmall': 'That’s less than the smallest part of a {symbol}.',
    'amount.atAbout': 'About {price} a {symbol}',
    'amount.priceUnclear':
      'The price of {symbol} isn’t clear, so you could send far more or less than you mean. Type the amount in {symbol}.',
  },
  zh: {
    'shared.allMax': '全部',
    'shared.specificAmount': '输入金额',
    'amount.usdLabel': '美元金额',
    'amount.noPrice': '暂时查不到 {symbol} 的价格。',
    'amount.enterInSymbol': '按 {symbol} 输入金额',
    'amount.enterInUsd': '按美元输入金额',
    'amount.sends': '<amt>{amount}</amt>，每个 <sym>{symbol}</sym> 约 {price}',
    'amount.tooSmall': '不到 {symbol} 的最小单位。',
    'amount.atAbout': '每个 {symbol} 约 {price}',
    'amount.priceUnclear': '{symbol} 的价格不明确，转出的可能比你想的多得多或少得多。按 {symbol} 输入金额。',
  },
  ja: {
    'shared.allMax': '全額',
    'shared.specificAmount': '金額を入力',
    'amount.usdLabel': '金額（ドル）',
    'amount.noPrice': '{symbol}の価格は今わかりません。',
    'amount.enterInSymbol': '{symbol}で入力する',
    'amount.enterInUsd': 'ドルで入力する',
    'amount.sends': '<amt>{amount}</amt>（1 <sym>{symbol}</sym>約{price}）',
    'amount.tooSmall': '{symbol}の最小単位より少ない金額です。',
    'amount.atAbout': '1 {symbol}約{price}',
    'amount.priceUnclear':
      '{symbol}の価格がはっきりせず、思ったよりずっと多く、または少なく送るおそれがあります。{symbol}で金額を入力してください。',
  },
  ko: {
    'shared.allMax': '전부',
    'shared.specificAmount': '금액 입력',
    'amount.usdLabel': '금액(달러)',
    'amount.noPrice': '지금은 {symbol} 가격을 알 수 없어요.',
    'amount.enterInSymbol': '{symbol} 단위로 입력',
    'amount.enterInUsd': '달러로 입력',
    'amount.sends': '<amt>{amount}</amt>, 1 <sym>{symbol}</sym> 약 {price}',
    'amount.tooSmall': '{symbol}의 가장 작은 단위보다 적어요.',
    'amount.atAbout': '1 {symbol} 약 {price}',
    'amount.priceUnclear':
      '{symbol} 가격이 확실하지 않아서 생각보다 훨씬 많거나 적게 보낼 수 있어요. {symbol} 단위로 입력해 주세요.',
  },
})
