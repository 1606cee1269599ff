import { type Translate, defineDictionary } from '#app/i18n/defineDictionary.ts'
import { localizeLegError } from '#app/i18n/localizeTransactionText.ts'
import { templateMatcher } from '#app/i18n/templateMatcher.ts'
import { UserError } from '#lib/UserError.ts'
import { ROUTE_REFUSALS } from '#swap/core/refusals.ts'

const { t } = defineDictionary({
  en: ROUTE_REFUSALS,
  zh: {
    target: '已拒绝签名：这条路径调用的 {target} 不是 {family} 的智能合约。',
    ownAccount: '已拒绝签名：这条路径调用了你自己的账户。',
    spender: '已拒绝授权给 {spender}：它既不是 {family} 使用的地址，也不是这次兑换调用的智能合约。',
    tokenCall: '已拒绝签名：这条路径是代币的 {name} 调用，不是兑换。',
    otherToken: '已拒绝签名：这条路径转出的不是要兑换的代币。',
    transfersMore: '已拒绝签名：这条路径转出的数量超过兑换金额。',
    negativeFee: '已拒绝签名：这条路径声明的跨链费是负数。',
    bridgeFee: '已拒绝签名：这条路径要求 {fee} 的跨链费，超过钱包允许的 {cap}。换一条路径。',
    noCode: '已拒绝签名：这条路径的目标不是智能合约，可能是恶意路径。',
    spendsMore: '已拒绝签名：这条路径花掉的网络原生代币会超过兑换金额。',
    otherChain: '已拒绝签名：这条路径属于另一个网络。',
    paysLess: '已拒绝签名：这条路径给你的数量低于你确认的最少数量。',
  },
  ja: {
    target: '署名しませんでした。ルートが呼び出す{target}は{family}のコントラクトではありません。',
    ownAccount: '署名しませんでした。ルートが自分のアカウントを呼び出しています。',
    spender:
      '{spender}には許可しませんでした。{family}が使うアドレスでも、このスワップが呼び出すコントラクトでもありません。',
    tokenCall: '署名しませんでした。このルートはスワップではなく、トークンの{name}の呼び出しです。',
    otherToken: '署名しませんでした。ルートがスワップとは別のトークンを送ろうとしています。',
    transfersMore: '署名しませんでした。ルートが取引額より多く送ろうとしています。',
    negativeFee: '署名しませんでした。ルートのブリッジ手数料がマイナスです。',
    bridgeFee:
      '署名しませんでした。ブリッジ手数料の{fee}が上限の{cap}を超えています。別のルートを選んでください。',
    noCode:
      '署名しませんでした。ルートの宛先がコントラクトではありません。悪意のあるルートの可能性があります。',
    spendsMore: '署名しませんでした。ルートが取引額より多くネットワークのコインを使おうとしています。',
    otherChain: '署名しませんでした。別のネットワーク向けのルートです。',
    paysLess: '署名しませんでした。このルートでは、確認した最低受取額に届きません。',
  },
  ko: {
    target: '서명하지 않았어요. 이 경로가 호출하는 {target} 주소는 {family}의 컨트랙트가 아니에요.',
    ownAccount: '서명하지 않았어요. 이 경로가 내 계정을 호출해요.',
    spender: '{spender}에 권한을 주지 않았어요. {family}의 주소도, 이 스왑이 호출하는 컨트랙트도 아니에요.',
    tokenCall: '서명하지 않았어요. 이 경로는 스왑이 아니라 토큰의 {name} 호출이에요.',
    otherToken: '서명하지 않았어요. 이 경로가 스왑할 토큰과 다른 토큰을 보내려 해요.',
    transfersMore: '서명하지 않았어요. 이 경로가 거래 금액보다 많이 보내려 해요.',
    negativeFee: '서명하지 않았어요. 이 경로의 브리지 수수료가 음수예요.',
    bridgeFee: '서명하지 않았어요. 브리지 수수료({fee})가 한도({cap})를 넘어요. 다른 경로를 골라 주세요.',
    noCode: '서명하지 않았어요. 경로의 대상이 컨트랙트가 아니에요. 악성 경로일 수 있어요.',
    spendsMore: '서명하지 않았어요. 이 경로가 거래 금액보다 많은 네트워크 코인을 쓰려 해요.',
    otherChain: '서명하지 않았어요. 다른 네트워크용 경로예요.',
    paysLess: '서명하지 않았어요. 이 경로로는 확인한 최소 수령액보다 적게 받아요.',
  },
})

/** Any other text stays as it came. */
export function localizeRouteRefusal(text: string): string {
  const say = t as Translate as (key: string, values?: Record<string, string>) => string
  for (const [key, template] of Object.entries(ROUTE_REFUSALS)) {
    const match = templateMatcher(template).exec(text)
    if (match) return say(key, match.groups)
  }
  return localizeLegError(text)
}

export function refusedRoute(reason: string, cause?: unknown): UserError {
  return new UserError(localizeRouteRefusal(reason), { code: 'route-refused', cause })
}
