export const MESH_CHAIN = 'monad'

/** False only when the browser says so itself. */
export const isOnline = (): boolean => (globalThis.navigator as Navigator | undefined)?.onLine !== false

/** Whether a payment on this network goes to the relay now, instead of to a node. */
export const meshCanSend = (chainId: string): boolean => chainId === MESH_CHAIN && !isOnline()
