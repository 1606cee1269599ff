import { version1 } from '#privacy/circuits/v1/version1.ts'
import { version2 } from '#privacy/circuits/v2/version2.ts'

import type { ConfidentialVersion } from './ConfidentialVersion.ts'
import { version3 } from './v3/version3.ts'

/** The newest first. */
export const CONFIDENTIAL_VERSIONS: readonly ConfidentialVersion[] = [version3, version2, version1]

/** Whether any version knows the address. A version that doesn't answer counts as one that doesn't. */
export async function confidentialRegistered(address: string): Promise<boolean> {
  const answers = CONFIDENTIAL_VERSIONS.map(
    async ({ deployed, registered }) => (await deployed()) && registered(address),
  )
  return (await Promise.allSettled(answers)).some((one) => one.status === 'fulfilled' && one.value)
}
