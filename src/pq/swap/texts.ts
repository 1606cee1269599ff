import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { t: pqSwapT } = defineDictionary({
  en: {
    notLive: 'Post-quantum accounts are not live on Monad yet.',
    sameToken: 'Pick two different tokens.',
    noRoute: 'No route found for this pair.',
    noneRuns: 'No route can run from this account right now.',
    tooMuchGas: 'This route needs more gas than this account allows',
    unstableGas: 'This route’s gas is unstable',
    expired: 'That quote expired. Get a new one.',
  },
  zh: {
    notLive: '后量子账户还没有在 Monad 上启用。',
    sameToken: '选择两种不同的代币。',
    noRoute: '这对代币没有可用路径。',
    noneRuns: '现在没有这个账户能用的路径。',
    tooMuchGas: '这条路径的网络费超出这个账户的上限',
    unstableGas: '这条路径的网络费不稳定',
    expired: '报价已过期，重新获取报价。',
  },
  ja: {
    notLive: 'Monadの耐量子アカウントはまだ使えません。',
    sameToken: '別々のコインを選んでください。',
    noRoute: 'この組み合わせのルートはありません。',
    noneRuns: '今このアカウントで使えるルートはありません。',
    tooMuchGas: 'このルートの手数料はこのアカウントの上限を超えます',
    unstableGas: 'このルートの手数料は安定していません',
    expired: '見積もりの期限が切れました。取り直してください。',
  },
  ko: {
    notLive: 'Monad에서는 아직 양자 내성 계정을 쓸 수 없어요.',
    sameToken: '서로 다른 코인을 골라 주세요.',
    noRoute: '이 조합의 경로가 없어요.',
    noneRuns: '지금 이 계정에서 쓸 수 있는 경로가 없어요.',
    tooMuchGas: '이 경로는 이 계정의 수수료 한도를 넘어요',
    unstableGas: '이 경로의 수수료가 안정적이지 않아요',
    expired: '견적 유효 시간이 지났어요. 다시 받아 주세요.',
  },
})
