import { address as bitcoin } from 'bitcoinjs-lib'
import { describe, expect, test } from 'vitest'

import { toSegwitAddress } from '#lib/encoding/bech32.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'

import {
  bitcoinCashOutputScript,
  bitcoinOutputScript,
  dogecoinOutputScript,
  litecoinOutputScript,
  zcashOutputScript,
} from './outputScript.ts'
import { planUtxoSendAll, planUtxoSpend } from './planUtxoSpend.ts'

describe('the script that pays an address', () => {
  test.each([
    '1BpEi6DfDAUFd7GtittLSdBeYJvcoaVggu',
    '3CWFddi6m4ndiGyKqzYvsFYagqDLPVMTzC',
    'bc1qcr8te4kr609gcawutmrza0j4xv80jy8z306fyu',
    'bc1qrp33g0q5c5txsp9arysrx4k6zdkfs4nce4xj0gdcccefvpysxf3qccfmv3',
  ])('%s is what the Bitcoin library makes of it', (address) => {
    expect(bitcoinOutputScript(` ${address}\n`)).toEqual(new Uint8Array(bitcoin.toOutputScript(address)))
  })

  const hash = '76a04053bda0a88bda5177b86a15c3b29f559873'
  const key = `76a914${hash}88ac`
  const script = `a914${hash}87`
  test.each([
    [
      bitcoinOutputScript,
      'BC1QCR8TE4KR609GCAWUTMRZA0J4XV80JY8Z306FYU',
      '0014c0cebcd6c3d3ca8c75dc5ec62ebe55330ef910e2',
    ],
    [bitcoinOutputScript, 'BC1SW50QGDZ25J', '6002751e'],
    [
      bitcoinOutputScript,
      'bc1p0xlxvlhemja6c4dqv22uapctqupfhlxm9h8z3k2e72q4k9hcz7vqzk5jj0',
      '512079be667ef9dcbbac55a06295ce870b07029bfcdb2dce28d959f2815b16f81798',
    ],
    [
      litecoinOutputScript,
      'ltc1qjmxnz78nmc8nq77wuxh25n2es7rzm5c2rkk4wh',
      '001496cd3178f3de0f307bcee1aeaa4d5987862dd30a',
    ],
    [litecoinOutputScript, 'LW3ByJXVHpiJsuy3u2sdieFQkXHtuk93Yi', key],
    [litecoinOutputScript, 'MJiPwX84iBe4WnFDwsYGgtnz1XonPhUqhf', script],
    [litecoinOutputScript, '3CWFddi6m4ndiGyKqzYvsFYagqDLPVMTzC', script],
    [dogecoinOutputScript, 'DFxLFMAJWaNYA7TVTUstzPMFRSevAwTSLq', key],
    [dogecoinOutputScript, 'A3FWNUmzq8fXceLoG8DM7PAxPQbNUjae2B', script],
    [zcashOutputScript, 't1UgqiRdoBVFrDkKnfKhTaSHZny7heNpLci', key],
    [zcashOutputScript, 't3VNrdy8EjPaEJv2DnRN414eVwVQR9M8iS3', script],
    [bitcoinCashOutputScript, '1BpEi6DfDAUFd7GtittLSdBeYJvcoaVggu', key],
    [bitcoinCashOutputScript, 'ppm2qsznhks23z7629mms6s4cwef74vcwvn0h829pq', script],
  ])('%o %s', (outputScript, address, hex) => {
    expect(bytesToHex(outputScript(address))).toBe(hex)
  })

  const witnessAddress = (version: number, length: number) =>
    toSegwitAddress('bc', version, new Uint8Array(length))
  const shielded = "Unsupported Zcash address (shielded addresses can't receive transparent sends)"
  test.each([
    [bitcoinOutputScript, 'bc1qcr8te4kr609gcawutmrza0j4xv80jy8Z306fyu', 'mixed-case'],
    [bitcoinOutputScript, witnessAddress(0, 25), 'wrong length'],
    [bitcoinOutputScript, witnessAddress(17, 20), 'wrong version'],
    [bitcoinOutputScript, toSegwitAddress('bc1x', 0, new Uint8Array(20)), 'Unsupported Bitcoin address'],
    [bitcoinOutputScript, 'mrLC19Je2BuWQDkWSTriGYPyQJXKkkBmCx', 'Unsupported Bitcoin address'],
    [bitcoinOutputScript, 't1UgqiRdoBVFrDkKnfKhTaSHZny7heNpLci', 'Invalid Bitcoin address'],
    [bitcoinOutputScript, '1BpEi6DfDAUFd7GtittLSdBeYJvcoaVggv', 'The checksum does not match.'],
    [bitcoinOutputScript, 'ltc1qjmxnz78nmc8nq77wuxh25n2es7rzm5c2rkk4wh', 'Unknown letter'],
    [litecoinOutputScript, 'DFxLFMAJWaNYA7TVTUstzPMFRSevAwTSLq', 'Unsupported Litecoin address'],
    [dogecoinOutputScript, 'LW3ByJXVHpiJsuy3u2sdieFQkXHtuk93Yi', 'Unsupported Dogecoin address'],
    [bitcoinCashOutputScript, '16w1D5WRVKJuZUsSRzdLp9w3YGcgoxDXc', 'The checksum does not match.'],
    [zcashOutputScript, '1BpEi6DfDAUFd7GtittLSdBeYJvcoaVggu', 'Invalid Zcash address'],
    [zcashOutputScript, '1111111111111111111114oLvT2', 'Invalid Zcash address'],
    [
      zcashOutputScript,
      'zcU1Cd6zYyZCd2VJF8yKgmzjxdiiU1rgTTjEwoN1CGUWCziPkUTXUjXmX7TMqdMNsTfuiGN1jQoVN4kGxUR4sAPN4XZ7pxb',
      shielded,
    ],
  ])('%o refuses %s', (outputScript, address, refusal) => {
    expect(() => outputScript(address)).toThrow(refusal)
  })
})

describe('a spend', () => {
  const coins = [5000n, 0n, 3000n, 100_000n].map((value, vout) => ({ txid: 'aa', vout, value }))
  const recipientScript = Uint8Array.of(1)
  const changeScript = Uint8Array.of(2)
  const feeFor = (inputs: number, outputs: number) => BigInt(100 * inputs + 10 * outputs)
  const plan = (amount: bigint) =>
    planUtxoSpend({ utxos: coins, amount, recipientScript, changeScript, dust: 546n, feeFor })

  test.each([
    ['takes the largest coin when that is enough', 90_000n, [100_000n], 120n, 9_880n],
    ['takes one more when the fee asks for it', 99_881n, [100_000n, 5000n], 220n, 4_899n],
    ['keeps change that is worth an output', 107_134n, [100_000n, 5000n, 3000n], 320n, 546n],
    ['leaves smaller change to the fee', 107_135n, [100_000n, 5000n, 3000n], 865n, 0n],
    ['does without change when only that fits', 107_690n, [100_000n, 5000n, 3000n], 310n, 0n],
  ])('%s', (_, amount, spent, fee, change) => {
    const { inputs, outputs, ...rest } = plan(amount)
    expect(inputs.map(({ value }) => value)).toEqual(spent)
    expect(rest).toEqual({ fee, change })
    expect(outputs).toEqual([
      { script: recipientScript, value: amount },
      ...(change > 0n ? [{ script: changeScript, value: change }] : []),
    ])
  })

  test('that no coins cover is refused', () => {
    expect(() => plan(107_691n)).toThrow('Insufficient balance to cover the amount plus network fee.')
  })

  test('of everything pays the fee from the amount, coins in their order', () => {
    const all = planUtxoSendAll({ utxos: coins, recipientScript, feeFor })
    expect(all.inputs.map(({ vout }) => vout)).toEqual([0, 2, 3])
    expect(all.outputs).toEqual([{ script: recipientScript, value: 107_690n }])
    expect([all.fee, all.change]).toEqual([310n, 0n])
    const few = (value: bigint) => ({ utxos: [{ txid: 'aa', vout: 0, value }], recipientScript, feeFor })
    expect(planUtxoSendAll(few(111n)).outputs[0]?.value).toBe(1n)
    expect(() => planUtxoSendAll(few(110n))).toThrow("Balance doesn't cover the network fee.")
    expect(() => planUtxoSendAll(few(0n))).toThrow('Nothing to send.')
  })
})
