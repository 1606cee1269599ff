import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const CURVE_STAGE_KEYS = {
  'graduated pump.fun token': 'curve.stage.pumpGraduated',
  'pre-bond pump.fun token': 'curve.stage.pumpPreBond',
  'graduated nad.fun token': 'curve.stage.nadGraduated',
  'pre-graduation nad.fun token': 'curve.stage.nadPreGrad',
} as const

export const { t: pickerT, useT: usePickerT } = defineDictionary({
  en: {
    'trust.verified': 'Verified',
    'trust.unverified': 'Unverified',
    'trust.lookalike': 'ZELVAR doesn’t know this contract. Anybody can name a token {symbol}.',
    'trust.networkCoin': 'the network’s coin',
    'select.placeholder': 'Choose a coin',
    'select.search': 'Name, network or address',
    'select.noMatches': 'No coin here matches that.',
    'curve.stage.pumpGraduated': 'graduated pump.fun token',
    'curve.stage.pumpPreBond': 'pre-bond pump.fun token',
    'curve.stage.nadGraduated': 'graduated nad.fun token',
    'curve.stage.nadPreGrad': 'pre-graduation nad.fun token',
  },
  zh: {
    'trust.verified': '已验证',
    'trust.unverified': '未验证',
    'trust.lookalike': 'ZELVAR 不认识这个智能合约。任何人都能把代币命名为 {symbol}。',
    'trust.networkCoin': '网络原生代币',
    'select.placeholder': '选择代币',
    'select.search': '名称、网络或地址',
    'select.noMatches': '没有符合的代币。',
    'curve.stage.pumpGraduated': '已毕业的 pump.fun 代币',
    'curve.stage.pumpPreBond': '尚未毕业的 pump.fun 代币',
    'curve.stage.nadGraduated': '已毕业的 nad.fun 代币',
    'curve.stage.nadPreGrad': '尚未毕业的 nad.fun 代币',
  },
  ja: {
    'trust.verified': '検証済み',
    'trust.unverified': '未検証',
    'trust.lookalike':
      'ZELVARが把握していないコントラクトです。{symbol}という名前のトークンは誰でも作れます。',
    'trust.networkCoin': 'ネットワークのコイン',
    'select.placeholder': 'コインを選ぶ',
    'select.search': '名前、ネットワーク、アドレス',
    'select.noMatches': '一致するコインはありません。',
    'curve.stage.pumpGraduated': '卒業済みのpump.funトークン',
    'curve.stage.pumpPreBond': '卒業前のpump.funトークン',
    'curve.stage.nadGraduated': '卒業済みのnad.funトークン',
    'curve.stage.nadPreGrad': '卒業前のnad.funトークン',
  },
  ko: {
    'trust.verified': '검증됨',
    'trust.unverified': '미검증',
    'trust.lookalike': 'ZELVAR가 모르는 컨트랙트예요. {symbol} 이름의 토큰은 누구나 만들 수 있어요.',
    'trust.networkCoin': '네트워크 기본 코인',
    'select.placeholder': '코인 선택',
    'select.search': '이름, 네트워크, 주소',
    'select.noMatches': '맞는 코인이 없어요.',
    'curve.stage.pumpGraduated': '졸업한 pump.fun 토큰',
    'curve.stage.pumpPreBond': '졸업 전 pump.fun 토큰',
    'curve.stage.nadGraduated': '졸업한 nad.fun 토큰',
    'curve.stage.nadPreGrad': '졸업 전 nad.fun 토큰',
  },
})
