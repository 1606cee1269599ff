import { expect, test } from 'vitest'

import { base58check } from '#lib/encoding/base58check.ts'
import { hexToBytes } from '#lib/encoding/hex.ts'

import { cashAddr, decodeCashAddr } from './cashAddr.ts'

// The format's own vectors: the same hash as an address of the first kind and as a CashAddr.
test.each([
  ['1BpEi6DfDAUFd7GtittLSdBeYJvcoaVggu', 'bitcoincash:qpm2qsznhks23z7629mms6s4cwef74vcwvy22gdx6a'],
  ['1KXrWXciRDZUpQwQmuM1DbwsKDLYAYsVLR', 'bitcoincash:qr95sy3j9xwd2ap32xkykttr4cvcu7as4y0qverfuy'],
  ['16w1D5WRVKJuZUsSRzdLp9w3YGcgoxDXb', 'bitcoincash:qqq3728yw0y47sqn6l2na30mcw6zm78dzqre909m2r'],
  ['3CWFddi6m4ndiGyKqzYvsFYagqDLPVMTzC', 'bitcoincash:ppm2qsznhks23z7629mms6s4cwef74vcwvn0h829pq'],
  ['3LDsS579y7sruadqu11beEJoTjdFiFCdX4', 'bitcoincash:pr95sy3j9xwd2ap32xkykttr4cvcu7as4yc93ky28e'],
  ['31nwvkZwyPdgzjBJZXfDmSWsC4ZLKpYyUw', 'bitcoincash:pqq3728yw0y47sqn6l2na30mcw6zm78dzq5ucqzc37'],
])('%s is %s', (legacy, address) => {
  const [version, ...hash] = base58check().decode(legacy)
  const kind = version === 5 ? 1 : 0
  expect(cashAddr({ kind, hash: Uint8Array.from(hash) })).toBe(address)
  for (const text of [address, address.toUpperCase(), address.replace('bitcoincash:', '')])
    expect(decodeCashAddr(text)).toEqual({ kind, hash: Uint8Array.from(hash) })
})

const hash = hexToBytes('f5bf48b397dae70be82b3cca4793f8eb2b6cdac9')
test.each([
  ['bitcoincash:qr6m7j9njldwwzlg9v7v53unlr4jkmx6eylep8ekg2', 0],
  ['bchtest:pr6m7j9njldwwzlg9v7v53unlr4jkmx6eyvwc0uz5t', 1],
  ['pref:pr6m7j9njldwwzlg9v7v53unlr4jkmx6ey65nvtks5', 1],
])('%s is read with its own prefix', (address, kind) => {
  expect(decodeCashAddr(address)).toEqual({ kind, hash })
})

test.each([
  ['prefix:0r6m7j9njldwwzlg9v7v53unlr4jkmx6ey3qnjwsrf', 'Unsupported CashAddr type'],
  ['bitcoincash:q9adhakpwzztepkpwp5z0dq62m6u5v5xtyj7j3h2ws4mr9g0', 'Unsupported CashAddr hash length'],
  ['bitcoincash:qpm2qsznhks23z7629mms6s4cwef74vcwvy22gdx6q', 'Invalid CashAddr checksum'],
  ['bitcoincash:bpm2qsznhks23z7629mms6s4cwef74vcwvy22gdx6a', 'Invalid CashAddr character'],
  ['a:bitcoincash:qpm2qsznhks23z7629mms6s4cwef74vcwvy22gdx6a', 'Invalid CashAddr'],
])('%s is refused', (address, refusal) => {
  expect(() => decodeCashAddr(address)).toThrow(new Error(refusal))
})
