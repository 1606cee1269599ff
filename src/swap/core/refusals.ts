/** Why the wallet won't sign a route. `localizeRouteRefusal` recognises these English texts: change none. */
export const ROUTE_REFUSALS = {
  target: 'Refusing to sign: the route calls {target}, which is not the {family} contract.',
  ownAccount: 'Refusing to sign: the route calls your own account.',
  spender:
    'Refusing to approve {spender}: it is not a spender {family} uses, nor the contract this swap calls.',
  tokenCall: 'Refusing to sign: the route is a token {name} call, not a swap.',
  otherToken: 'Refusing to sign: the route transfers a different token than the one being swapped.',
  transfersMore: 'Refusing to sign: the route transfers more than the amount being swapped.',
  negativeFee: 'Refusing to sign: the route declares a negative bridge fee.',
  bridgeFee:
    'Refusing to sign: the route asks for a {fee} bridge fee, above the {cap} this wallet allows. Pick another route.',
  noCode: 'Route target is not a smart contract — refusing to sign (possible malicious route).',
  spendsMore:
    "Refusing to sign: the route would spend more of your native balance than the amount you're swapping.",
  otherChain: 'Refusing to sign: the route is for another network.',
  paysLess: 'Refusing to sign: the route would pay you less than the minimum you confirmed.',
} as const

export function routeRefusal(key: keyof typeof ROUTE_REFUSALS, values: Record<string, string> = {}): string {
  return ROUTE_REFUSALS[key].replace(/\{(\w+)\}/g, (slot, name: string) => values[name] ?? slot)
}
