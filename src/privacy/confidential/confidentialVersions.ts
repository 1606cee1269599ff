import { version1 } from '#privacy/circuits/v1/version1.ts'
import { version2 } from '#privacy/circuits/v2/version2.ts'

import type { ConfidentialVersion } from './ConfidentialVersion.ts'
import { version3 } from './v3/version3.ts'

/** The newest first. */
export const CONFIDENTIAL_VERSIONS: readonly ConfidentialVersion[] = [version3, version2, version1]
