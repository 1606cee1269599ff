import type { AlgorandRequest } from '#app/session/algorandRequest.ts'

declare module '#app/navigation/PanelArgs.ts' {
  interface PanelArgs {
    algorand: AlgorandRequest
    /** Opens on the page of `token`, a contract's address; with `buy`, on its trade sheet. */
    starknet: { token?: string | undefined; buy?: boolean }
  }
}
