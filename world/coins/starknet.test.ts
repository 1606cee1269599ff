/*
 * Describes a Starknet wallet to moneyMovesOnce: a new random key, the account address that
 * follows from it, and ways to read the balance and history and to pay. Paying deploys the account
 * when the node reports no nonce, then builds and signs an invoke transaction and hands back a
 * function that sends it. Signing is kept apart from sending, so one signed transaction can be
 * sent more than once. The last argument holds patterns for the texts of refused or reverted
 * payments.
 */
import { CallData, ec, hash, stark, uint256 } from 'starknet'
import { parseUnits } from 'viem'

import { explored, moneyMovesOnce } from './moneyMovesOnce.ts'

const STRK = '0x04718f5a0fc34cc1af16a1cdee98ffb20c31f5cd61d6ab07201858f4287c938d'
const CLASS = '0x036078334509b514626504edc9fb252328d1a240e4e948bef8d0c08dff45927f'
/**
 * These bounds clear what the node asks: 0x100 is 256 against 200 units of l1_data_gas, and
 * 0x100000 is 1,048,576 against 1,000,000 units of l2_gas.
 */
const l1Bound = { max_amount: '0x100', max_price_per_unit: '0x400000000000' }
const l2Bound = { max_amount: '0x100000', max_price_per_unit: '0x100000000' }
const common = {
  version: '0x3',
  chainId: '0x534e5f4d41494e',
  nonceDataAvailabilityMode: 0,
  feeDataAvailabilityMode: 0,
  resourceBounds: { l1_gas: l1Bound, l2_gas: l2Bound, l1_data_gas: l1Bound },
  tip: 0,
  paymasterData: [],
}

interface Said<T> {
  result: T
  error?: { message: string }
}

moneyMovesOnce(
  'starknet',
  async (ask) => {
    const secret = stark.randomAddress()
    const key = ec.starkCurve.getStarkKey(secret)
    // The address is a hash over the salt, class and constructor data, so deploy has to send these
    // same values or the account gets another address.
    const constructor = ['0x0', key, '0x1']
    const address = `0x${BigInt(hash.calculateContractAddressFromHash(key, CLASS, constructor, 0))
      .toString(16)
      .padStart(64, '0')}`
    const call = <T>(method: string, params: unknown) =>
      ask<Said<T>>('starknet-1', { jsonrpc: '2.0', id: 1, method, params })
    const sign = (id: string) => {
      const { r, s } = ec.starkCurve.sign(id, secret)
      return [r, s].map((part) => `0x${part.toString(16)}`)
    }
    const deploy = async () => {
      const facts = { contractAddress: address, classHash: CLASS, compiledConstructorCalldata: constructor }
      const id = hash.calculateDeployAccountTransactionHash({
        ...common,
        ...facts,
        salt: key,
        nonce: '0x0',
      } as never)
      const sent = {
        type: 'DEPLOY_ACCOUNT',
        class_hash: CLASS,
        contract_address_salt: key,
        constructor_calldata: constructor,
        signature: sign(id),
        nonce: '0x0',
        resource_bounds: common.resourceBounds,
      }
      await call('starknet_addDeployAccountTransaction', { deploy_account_transaction: sent })
    }
    const nonceOf = (of: string) => call<string>('starknet_getNonce', ['latest', of])
    return {
      address,
      balance: async () => {
        const entry_point_selector = hash.getSelectorFromName('balance_of')
        const request = { contract_address: STRK, entry_point_selector, calldata: [address] }
        return Number((await call<string[]>('starknet_call', [request, 'latest'])).result[0]) / 1e18
      },
      history: () => explored(ask, 'starknet', address),
      pay: async (from, to, amount) => {
        // An error here means that the account does not exist yet.
        if ((await nonceOf(from)).error) await deploy()
        const { low, high } = uint256.bnToUint256(parseUnits(amount, 18))
        const selector = hash.getSelectorFromName('transfer')
        // One call: the count, then receiver, selector, a data length of 3, and the recipient with
        // both halves of the amount.
        const calldata = CallData.toHex(['0x1', STRK, selector, '0x3', to, low, high])
        // Asked anew, because a deployment just above uses up nonce 0.
        const nonce = (await nonceOf(from)).result
        const facts = { senderAddress: from, compiledCalldata: calldata, accountDeploymentData: [] }
        const id = hash.calculateInvokeTransactionHash({ ...common, ...facts, nonce } as never)
        const sent = {
          type: 'INVOKE',
          sender_address: from,
          calldata,
          signature: sign(id),
          nonce,
          resource_bounds: common.resourceBounds,
        }
        return async () => {
          type Sent = { transaction_hash: string }
          const taken = await call<Sent>('starknet_addInvokeTransaction', { invoke_transaction: sent })
          if (taken.error) return taken.error.message
          type Receipt = { revert_reason?: string }
          const receipt = await call<Receipt>('starknet_getTransactionReceipt', [
            taken.result.transaction_hash,
          ])
          // A reverted transfer has a hash too, so the reason goes first.
          return receipt.result.revert_reason ?? taken.result.transaction_hash
        }
      },
    }
  },
  { again: /Invalid transaction nonce/, tooMuch: /u256_sub Overflow/, forged: /validation failed/ },
)
