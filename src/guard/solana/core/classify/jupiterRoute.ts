import { JUPITER_V6_PROGRAM_ID, WSOL_MINT, isTokenProgram } from '#core/chains/solana/programIds.ts'
import { NATIVE, assetOf, ownerTokenAccounts } from '#guard/solana/core/guardOptions.ts'
import { refusal } from '#guard/solana/core/sentences.ts'
import type { StaticInstruction } from '#guard/solana/core/staticInstructions.ts'
import { attempt } from '#lib/attempt.ts'
import { ByteReader } from '#lib/bytes/ByteReader.ts'

import {
  IdlDecodeError,
  type ReadContext,
  type SolanaDebit,
  accountAt,
  hasDiscriminator,
} from './classification.ts'
import { ROUTE_PLAN, ROUTE_PLAN_V2 } from './jupiterIdl.ts'
import { skipIdlValue } from './skipIdlValue.ts'

export const MAX_PLATFORM_FEE_BPS = 100

interface RouteLayout {
  readonly name: string
  readonly discriminator: readonly number[]
  readonly isShared: boolean
  readonly isV2: boolean
  readonly authority: number
  readonly source: number
  readonly destination: number
  /** Receives the output when the optional destination is absent. */
  readonly userDestination?: number
  readonly inputMint?: number
  readonly outputMint: number
  readonly outputTokenProgram?: number
}

const JUPITER_ROUTE_LAYOUTS: readonly RouteLayout[] = [
  {
    name: 'route',
    discriminator: [229, 23, 203, 151, 122, 227, 173, 42],
    isShared: false,
    isV2: false,
    authority: 1,
    source: 2,
    destination: 4,
    userDestination: 3,
    outputMint: 5,
  },
  {
    name: 'shared_accounts_route',
    discriminator: [193, 32, 155, 51, 65, 214, 156, 129],
    isShared: true,
    isV2: false,
    authority: 2,
    source: 3,
    destination: 6,
    inputMint: 7,
    outputMint: 8,
  },
  {
    name: 'route_v2',
    discriminator: [187, 100, 250, 204, 49, 196, 175, 20],
    isShared: false,
    isV2: true,
    authority: 0,
    source: 1,
    destination: 7,
    userDestination: 2,
    inputMint: 3,
    outputMint: 4,
    outputTokenProgram: 6,
  },
  {
    name: 'shared_accounts_route_v2',
    discriminator: [209, 152, 83, 147, 124, 254, 216, 233],
    isShared: true,
    isV2: true,
    authority: 1,
    source: 2,
    destination: 5,
    inputMint: 6,
    outputMint: 7,
    outputTokenProgram: 9,
  },
]

export function readJupiterRoute(instruction: StaticInstruction, { owner, input }: ReadContext): SolanaDebit {
  const layout = layoutOf(instruction.data)
  if (!layout) throw new IdlDecodeError('a Jupiter instruction other than an ExactIn route')
  const route = decodeJupiterRoute(instruction.data)
  if (!route) throw new IdlDecodeError("a Jupiter route ZELVAR couldn't decode")
  if (route.platformFeeBps > MAX_PLATFORM_FEE_BPS)
    throw refusal('why.platformFee', { pct: route.platformFeeBps / 100 })

  const at = (position: number, what: string) => accountAt(instruction, position, `the route's ${what}`)
  if (at(layout.authority, 'authority') !== owner)
    throw new IdlDecodeError('a Jupiter route not spending from the wallet')
  const source = at(layout.source, 'source')
  const outputMint = at(layout.outputMint, 'output mint')
  let destination = at(layout.destination, 'destination')
  // Anchor writes the program's own id in place of an absent optional account.
  if (layout.userDestination !== undefined && destination === JUPITER_V6_PROGRAM_ID)
    destination = at(layout.userDestination, 'destination')
  const outputPrograms =
    layout.outputTokenProgram === undefined
      ? undefined
      : [at(layout.outputTokenProgram, 'output token program')]
  if (outputPrograms && !outputPrograms.every(isTokenProgram))
    throw new IdlDecodeError('a Jupiter route with an unknown output token program')
  if (!ownerTokenAccounts(owner, outputMint, outputPrograms).includes(destination))
    throw refusal('why.outputNotYours')

  let mint = layout.inputMint === undefined ? undefined : at(layout.inputMint, 'input mint')
  if (input) {
    const chosen = input.mint === NATIVE ? WSOL_MINT : input.mint
    mint ??= chosen
    if (mint !== chosen) throw refusal('why.differentToken')
    if (!ownerTokenAccounts(owner, chosen).includes(source)) throw refusal('why.otherSource')
  }
  const label = `Jupiter ${route.route}`
  return {
    mint: mint && assetOf(mint),
    amount: route.inAmount,
    exact: true,
    from: source,
    label,
    kind: 'trade',
  }
}

export interface JupiterRoute {
  readonly route: string
  readonly inAmount: bigint
  readonly platformFeeBps: number
}

/**
 * Nothing unless the data reads to its last byte. The amounts of a version 1 route follow its plan and the program
 * ignores trailing bytes, so reading them from the end would let a provider append harmless-looking ones.
 */
export function decodeJupiterRoute(data: Uint8Array): JupiterRoute | undefined {
  const layout = layoutOf(data)
  if (!layout) return undefined
  return attempt(() => {
    const reader = new ByteReader(data, 'little')
    reader.bytes(layout.discriminator.length + (layout.isShared ? 1 : 0))
    if (!layout.isV2) skipIdlValue(reader, ROUTE_PLAN)
    const inAmount = reader.u64()
    reader.bytes(8 + 2) // quoted output, slippage
    const platformFeeBps = layout.isV2 ? reader.u16() : reader.u8()
    if (layout.isV2) {
      reader.u16() // positive slippage
      skipIdlValue(reader, ROUTE_PLAN_V2)
    }
    reader.end()
    return { route: layout.name, inAmount, platformFeeBps }
  })
}

function layoutOf(data: Uint8Array): RouteLayout | undefined {
  return JUPITER_ROUTE_LAYOUTS.find(({ discriminator }) => hasDiscriminator(data, discriminator))
}
