import { parseEther, type Address } from 'viem'

import { contract } from '#world/contracts/compile.ts'
import type { Engine } from '#world/evm/engine.ts'
import { contractAt, place, type Placed } from '#world/evm/place.ts'

// The addresses of the published deployment on Monad.
export const CURVE: Address = '0x9f3832732923252A21044F21eE6bd87F09514ae4'
export const ROUTER: Address = '0x8986C8fD44eb85294A725a7e61AF35E76bA26F91'
export const MANAGER: Address = '0x71F846A560a4d68F53e5bd34ED084E7992f171C7'
const PAIR_FACTORY: Address = '0xA25b13127e63ddae6d0b35570FF3D39dBD621001'
const V1_LENS: Address = '0x7e78A8DE94f21804F7a17F4E8BF9EC2c872187ea'
const V1_ROUTER: Address = '0x6F6B8F1a20703309951a5127c45B49b1CD981A22'
const V1_DEX_ROUTER: Address = '0x0B79d71AE99528D1dB24A4148b5f4F865cc2b137'
const VAULTS: readonly Address[] = [
  '0x687f9172D5F4798694811333C5C5696afCF4F6f4',
  '0xA1A5ea7c9490A25E715351Ddc66A7771e1817e66',
  '0x94CFAA4d41AE2336E2a4D8B307c7faf906384C27',
]

/** The virtual MON with which every curve opens, and its supply. */
export const OPENING = { mon: 4_500_000, tokens: 1e9 }

export const curveAt = (engine: Engine): Placed =>
  contractAt(engine, CURVE, contract('nadFun/NadFunCurve').abi)

export async function placeContracts(engine: Engine, poolRouter: Address): Promise<void> {
  await place(engine, CURVE, contract('nadFun/NadFunCurve'), [poolRouter, [ROUTER, V1_ROUTER, V1_DEX_ROUTER]])
  await place(engine, MANAGER, contract('nadFun/NadFunManager'), [CURVE])
  await place(engine, ROUTER, contract('nadFun/NadFunRouter'), [CURVE, MANAGER, VAULTS])
  await place(engine, V1_LENS, contract('nadFun/NadFunV1'), [CURVE, V1_ROUTER, V1_DEX_ROUTER])
  const copy = async (from: Address, to: Address) =>
    engine.ask('anvil_setCode', [to, await engine.ask('eth_getCode', [from, 'latest'])])
  await Promise.all([copy(MANAGER, PAIR_FACTORY), copy(V1_LENS, V1_ROUTER), copy(V1_LENS, V1_DEX_ROUTER)])
}

/** Buys a number of whole tokens from the curve with the faucet's MON. */
export async function buyTokens(engine: Engine, token: Address, tokens: number, to: Address): Promise<void> {
  const curve = curveAt(engine)
  await curve.write(
    'buy',
    [token, to],
    await curve.read<bigint>('costOf', [token, parseEther(String(tokens))]),
  )
}
