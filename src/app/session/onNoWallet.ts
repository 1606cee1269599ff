import { useWalletStore } from './useWalletStore.ts'
import type { WalletState } from './WalletState.ts'

/** Runs `work` each time it turns out that this device has no wallet: at the first look, and after it was removed. */
export function onNoWallet(work: () => void): void {
  const hasNone = ({ booted, status }: WalletState) => booted && status === 'uninitialized'
  useWalletStore.subscribe((now, before) => {
    if (hasNone(now) && !hasNone(before)) work()
  })
  if (hasNone(useWalletStore.getState())) work()
}
