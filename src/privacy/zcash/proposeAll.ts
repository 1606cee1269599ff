import { type NativeReply, type ShieldedProposal, zcashNative } from './zcashNative.ts'

/** In zatoshi. Each coin that a payment spends adds to its fee. */
const FEES = [10_000n, 40_000n, 160_000n, 640_000n]

/** All there is, less the fee, which the engine only names for a payment that it can make. */
export async function proposeAll(
  account: string,
  to: string,
  all: bigint,
): Promise<NativeReply<ShieldedProposal & { zats: bigint }>> {
  const propose = async (zats: bigint) => {
    const reply = await zcashNative.propose(account, to, zats)
    return reply.ok ? { ...reply, zats } : reply
  }
  for (const left of FEES) {
    if (left >= all) break
    const reply = await propose(all - left)
    if (!reply.ok && reply.answered) continue
    if (!reply.ok || reply.fee >= left) return reply
    const exact = await propose(all - reply.fee)
    return exact.ok ? exact : reply
  }
  return propose(all)
}
