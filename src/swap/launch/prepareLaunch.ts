import { humanizeError } from '#app/i18n/humanizeError.ts'
import { activeChain } from '#chains/activeChain.ts'
import { quoteCallsFee } from '#chains/evm/quoteCallsFee.ts'
import type { NetworkFee } from '#core/chains/networkFee.ts'
import { parseAmount } from '#lib/amounts/baseUnits.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'
import { NADFUN_DECIMALS } from '#portfolio/launchpads/core/nadFunToken.ts'
import { readNadFunLaunchConfig } from '#portfolio/launchpads/nadFunReads.ts'
import type { FeeSplit, NadFunLaunch } from '#swap/curve/nadFunCalldata.ts'
import {
  createNadFunMetadata,
  randomNadFunSalt,
  requestNadFunSalt,
  uploadNadFunImage,
} from '#swap/curve/nadFunUploads.ts'

import { launchCall } from './launchCall.ts'
import { launchT as t } from './texts.ts'

export interface LaunchForm {
  name: string
  symbol: string
  image: File | undefined
  description: string
  twitter: string
  telegram: string
  website: string
  /** As typed. */
  firstBuyMon: string
  feeSplit: FeeSplit
}

export interface LaunchPlan {
  readonly coin: Required<Omit<NadFunLaunch, 'buyQuoteAmount' | 'deadline'>>
  readonly deployFee: bigint
  /** With the service fee in it. */
  readonly firstBuy: bigint
  readonly networkFee: NetworkFee | undefined
  /** nad.fun mined the salt. */
  readonly vanity: boolean
  /** What couldn't be published. A coin can't be changed afterwards, so the person has to agree to go without. */
  readonly lacks: { what: 'image' | 'metadata'; why: string } | undefined
}

export const LONGEST_TICKER = 16

/** In wei; nothing for a text that is no amount. */
export function firstBuyOf(text: string): bigint | undefined {
  const wei = parseAmount(text, NADFUN_DECIMALS)
  return typeof wei === 'bigint' ? wei : wei === 'empty' ? 0n : undefined
}

/** Publishes what the coin will point to. Nothing is signed. Throws a sentence for the person. */
export async function prepareLaunch(
  evmAddress: string,
  form: LaunchForm,
  onStatus: (doing: string) => void,
): Promise<LaunchPlan> {
  const names = { name: form.name.trim(), symbol: form.symbol.trim().toUpperCase() }
  const firstBuy = firstBuyOf(form.firstBuyMon)
  if (!names.name || !names.symbol) throw new UserError(t('launch.err.unnamed'))
  if (names.symbol.length > LONGEST_TICKER) throw new UserError(t('launch.err.longTicker'))
  if (firstBuy === undefined) throw new UserError(t('launch.badAmount'))
  onStatus(t('launch.readingParams'))
  const config = await readNadFunLaunchConfig()
  if (!config?.active) throw new UserError(t(config ? 'launch.err.paused' : 'launch.err.noConfig'))

  const creator = evmAddress as Hex
  const { tokenURI, lacks } = await publish({ ...form, ...names }, onStatus)
  onStatus(t('launch.reservingAddress'))
  const mined = tokenURI
    ? await requestNadFunSalt({ ...names, creator, metadata_uri: tokenURI }).catch(() => null)
    : null
  const launch = {
    coin: { ...names, creator, tokenURI, salt: mined?.salt ?? randomNadFunSalt(), feeSplit: form.feeSplit },
    deployFee: config.deployFee,
    firstBuy,
  }
  return {
    ...launch,
    networkFee: await quoteCallsFee(activeChain('monad'), creator, [await launchCall(launch)]),
    vanity: mined !== null,
    lacks,
  }
}

async function publish(form: LaunchForm, onStatus: (doing: string) => void) {
  const { name, symbol, image, description, website, twitter, telegram } = form
  let lacks: LaunchPlan['lacks']
  const without = (what: 'image' | 'metadata') => (error: unknown) => {
    lacks = { what, why: lacks?.why ?? humanizeError(error, '') }
    return ''
  }
  if (image) onStatus(t('launch.uploadingImage'))
  const image_uri = image ? await uploadNadFunImage(image).catch(without('image')) : ''
  onStatus(t('launch.publishingMetadata'))
  const filled = Object.entries({ description, website, twitter, telegram })
    .map(([field, text]) => [field, text.trim()] as const)
    .filter(([, text]) => text)
  const tokenURI = await createNadFunMetadata({
    name,
    symbol,
    image_uri,
    ...Object.fromEntries(filled),
  }).catch(without('metadata'))
  return { tokenURI, lacks }
}
