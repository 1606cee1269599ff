/*
 * Deploys a complete Aave v3 market from the npm package's artifacts, with the faucet as its
 * administrator. The addresses provider comes first, since the other parts find each other through
 * the names enrolled there. `placeLinked` does each deployment and fills library addresses into
 * the bytecode. The returned `addReserve` then lists tokens and, if asked, gives them deposits and
 * loans.
 */
import { createRequire } from 'node:module'

import { type Address, type Hex, parseUnits, stringToHex, zeroAddress } from 'viem'

import type { Engine } from '#world/evm/engine.ts'
import { addressFor, artifact, contractAt, place, type Placed } from '#world/evm/place.ts'
import { FAUCET } from '#world/evm/places.ts'
import { type LentToken, PRICE_BOARD } from './priceBoard.ts'

export interface AavePool {
  pool: Placed
  /** Aave's own, for efficiency modes, caps and pauses. */
  configurator: Placed
  /** Lists a token whose price the board has. Other people supply `supplied` whole tokens and borrow `lentPercent` of them. */
  addReserve: (token: LentToken, supplied?: number, lentPercent?: bigint) => Promise<void>
}

/**
 * Source file, then library name, then the places in the bytecode, counted in bytes.
 */
type Links = Record<string, Record<string, { start: number }[]>>

const require = createRequire(import.meta.url)
/**
 * Aave's rates have 27 decimals, so "0.8" becomes 8 × 10^26.
 */
const ray = (fraction: string) => parseUnits(fraction, 27)
/** Optimal use, base rate and the two slopes; the rest belongs to stable borrowing, which stays off. */
const RATES = [ray('0.8'), 0n, ray('0.08'), ray('0.6'), 0n, 0n, 0n, 0n, 0n]
/** Loan to value, liquidation threshold and liquidation bonus, in basis points. */
const COLLATERAL = [7_500n, 8_000n, 10_500n]
const VARIABLE_RATE = 2

/** The published Aave v3. Pool and configurator stand without proxies, so the pool can have the address that wallets know. */
export async function placeAave(
  engine: Engine,
  at: { name: string; pool: Address; oracle?: Address },
): Promise<AavePool> {
  // The market's name is part of the label, so two markets get separate contracts from the same
  // source.
  const put = (source: string, args: readonly unknown[] = [], address = addressFor(`${at.name} ${source}`)) =>
    placeLinked(engine, source, address, args)

  const provider = await put('protocol/configuration/PoolAddressesProvider', [at.name, FAUCET])
  const enrol = (id: string, { address }: Placed) =>
    provider.write('setAddress', [stringToHex(id, { size: 32 }), address])
  // Must precede the ACL manager, whose constructor reads the admin from the provider and fails
  // without one.
  await provider.write('setACLAdmin', [FAUCET])
  const roles = await put('protocol/configuration/ACLManager', [provider.address])
  // The configurator accepts the calls in `addReserve` only from an account with such a role.
  await roles.write('addPoolAdmin', [FAUCET])
  await enrol('ACL_MANAGER', roles)

  const pool = await put('protocol/pool/Pool', [provider.address], at.pool)
  await pool.write('initialize', [provider.address])
  await enrol('POOL', pool)
  const configurator = await put('protocol/pool/PoolConfigurator')
  await configurator.write('initialize', [provider.address])
  // The pool takes reserve changes only from the address enrolled under this name.
  await enrol('POOL_CONFIGURATOR', configurator)
  // With no price sources listed, each lookup falls through to the price board. The last two
  // values make the dollar the base currency, with 8 decimals.
  const inDollars = [provider.address, [], [], PRICE_BOARD, zeroAddress, 10n ** 8n]
  await enrol('PRICE_ORACLE', await put('misc/AaveOracle', inDollars, at.oracle))

  const tokenCode = async (name: string) =>
    (await put(`protocol/tokenization/${name}`, [pool.address])).address
  const rates = await put('protocol/pool/DefaultReserveInterestRateStrategy', [provider.address, ...RATES])
  // The token contracts here are only implementations; `initReserves` creates proxies to them for
  // each reserve.
  const shared = {
    aTokenImpl: await tokenCode('AToken'),
    stableDebtTokenImpl: await tokenCode('StableDebtToken'),
    variableDebtTokenImpl: await tokenCode('VariableDebtToken'),
    interestRateStrategyAddress: rates.address,
    treasury: FAUCET,
    incentivesController: zeroAddress,
    params: '0x',
  }

  const addReserve: AavePool['addReserve'] = async (
    { address, symbol, decimals },
    supplied = 0,
    lentPercent = 50n,
  ) => {
    const reserve = {
      ...shared,
      underlyingAsset: address,
      underlyingAssetDecimals: decimals,
      aTokenName: `${at.name} ${symbol}`,
      aTokenSymbol: `a${symbol}`,
      variableDebtTokenName: `${at.name} variable debt ${symbol}`,
      variableDebtTokenSymbol: `variableDebt${symbol}`,
      stableDebtTokenName: `${at.name} stable debt ${symbol}`,
      stableDebtTokenSymbol: `stableDebt${symbol}`,
    }
    await configurator.write('initReserves', [[reserve]])
    await configurator.write('configureReserveAsCollateral', [address, ...COLLATERAL])
    await configurator.write('setReserveBorrowing', [address, true])
    await configurator.write('setReserveFlashLoaning', [address, true])
    // Aave rejects a supply of zero, so a reserve without deposits ends here.
    if (supplied === 0) return
    const cash = parseUnits(String(supplied), decimals)
    await engine.write('Token', address, 'mint', [FAUCET, cash])
    await engine.write('Token', address, 'approve', [pool.address, cash])
    await pool.write('supply', [address, cash, FAUCET, 0])
    // The faucet borrows against its own deposit. At 75 percent loan to value, a higher
    // `lentPercent` needs other collateral of the faucet's. For 4,000,000 USDC and 62n the loan is
    // 2,480,000.
    await pool.write('borrow', [address, (cash * lentPercent) / 100n, VARIABLE_RATE, 0, FAUCET])
  }
  return { pool, configurator, addReserve }
}

/** Places a contract, and before it the libraries that it calls. Two pools share those. */
async function placeLinked(
  engine: Engine,
  source: string,
  address: Address,
  args: readonly unknown[] = [],
): Promise<Placed> {
  // "protocol/pool/Pool" leads to "protocol/pool/Pool.sol/Pool.json".
  const path = `@aave/core-v3/artifacts/contracts/${source}.sol/${source.split('/').at(-1)}.json`
  const { abi, bytecode } = artifact(path)
  // An address with code is taken as already placed, and `args` are then ignored. This is how a
  // library is reused.
  if ((await engine.ask<Hex>('eth_getCode', [address, 'latest'])) !== '0x')
    return contractAt(engine, address, abi)
  let code = bytecode.slice(2)
  for (const [file, named] of Object.entries((require(path) as { linkReferences: Links }).linkReferences)) {
    // The file name becomes a source again, without "contracts/" and ".sol", and the library gets
    // its own libraries in the same way. Its address depends on the file alone, not on a market's
    // name.
    const library = await placeLinked(engine, file.replace(/^contracts\/|\.sol$/g, ''), addressFor(file))
    // Two hex digits make a byte, so a link at byte 10 fills characters 20 to 59. The address is
    // as long as the gap, so later positions stay right.
    for (const { start } of Object.values(named).flat())
      code = code.slice(0, start * 2) + library.address.slice(2) + code.slice(start * 2 + 40)
  }
  return place(engine, address, { abi, bytecode: `0x${code}` }, args)
}
