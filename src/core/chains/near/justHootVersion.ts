import { launchpads } from '#config/deployment/launchpads.ts'

/** Which JustHoot launchpad made a token, told by its account id; null for any other token. */
export function justHootVersion(tokenId: string): 1 | 2 | null {
  const [, parent] = (tokenId.length <= 64 && /^[a-z0-9]+(?:[-_][a-z0-9]+)*\.(.+)$/.exec(tokenId)) || []
  if (parent === launchpads.justHoot.v2) return 2
  return parent === launchpads.justHoot.v1 ? 1 : null
}

export const isJustHootToken = (tokenId: string): boolean => justHootVersion(tokenId) !== null
