import { useQuery, useQueryClient } from '@tanstack/react-query'

import { findContact } from '#app/contacts/findContact.ts'
import { useAddressBookStore } from '#app/contacts/useAddressBookStore.ts'
import { useCommonT } from '#app/i18n/common.ts'
import { joinSentences } from '#app/i18n/joinSentences.ts'
import { transactionT } from '#app/i18n/transactionTexts.ts'
import { effectiveNetworks } from '#app/settings/networks.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { useFullAccountName } from '#app/session/useFullAccountName.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import type { PartyNote } from '#app/ui/flow/PartyNotes.tsx'
import type { ReviewPage } from '#app/ui/flow/ReviewView.tsx'
import { knownPayments } from '#chains/payments.ts'
import { chainById } from '#core/chains/chains.ts'
import { coinNetwork } from '#core/chains/coinNetworks.ts'
import { isHexAddress } from '#core/chains/evm/isHexAddress.ts'
import { isFeeDear, type PaidFee } from '#core/chains/isFeeDear.ts'
import { normalizeRecipient } from '#core/chains/normalizeRecipient.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { readAuthors } from '#send/recipient/authors.ts'
import { readRecents } from '#send/recipient/recents.ts'
import { useMailAddresses, usePersonaAddresses } from '#send/recipient/usePersonaAddresses.ts'
import { usePqAddresses } from '#send/recipient/usePqAddress.ts'
import { wasPaidOn } from '#send/recipient/wasPaidOn.ts'
import { useSendT } from '#send/texts.ts'

import { heldContracts, homeHoldings, type PaidCoin, usdPriceIn } from './homeHoldings.ts'
import { alikeAddressesOf, ownAddressesOf } from './ownAddressesOf.ts'
import {
  isOwnPostQuantum,
  isRefusal,
  type KnownAddresses,
  type Payee,
  type RecipientCode,
  recipientCodes,
} from './recipientRules.ts'
import { useRecipientT } from './texts.ts'

export interface RecipientNote extends PartyNote {
  readonly code: RecipientCode
  readonly text: string
}

type Reviewed = NonNullable<ReviewPage['party']>

interface NamedPayee extends Payee {
  /** By default as the wallet knows the address. */
  readonly name?: string | undefined
  /** What the network takes, where the same person pays it. */
  readonly fee?: PaidFee | undefined
}

/** Asks every rule about whoever is to be paid, and says who that is. */
export function usePayee(account: WalletAccount) {
  const t = useRecipientT()
  const sendT = useSendT()
  const common = useCommonT()
  const queries = useQueryClient()
  const nameOfAccount = useFullAccountName()
  const accounts = useWalletStore((wallet) => wallet.accounts)
  const contacts = useAddressBookStore((book) => book.contacts)
  const postQuantum = usePqAddresses(account)
  const personas = usePersonaAddresses()
  const mail = useMailAddresses()
  const { data: paid } = useQuery({
    queryKey: ['known-payments'],
    queryFn: knownPayments,
    gcTime: 0,
    networkMode: 'always',
  })

  const known = (): KnownAddresses => ({
    own: ownAddressesOf(account),
    wallet: accounts.flatMap(ownAddressesOf),
    alike: accounts.flatMap(alikeAddressesOf),
    postQuantum,
    personas,
    mail,
    authors: readAuthors(),
    recents: readRecents(),
    contacts,
    coins: heldContracts(homeHoldings(queries, account)),
  })

  /** A contact's name, or that of one's own account. */
  const nameOf = (payee: Payee): string | undefined => {
    const isAt = (one: WalletAccount) =>
      ownAddressesOf(one).some((own) => normalizeRecipient(own) === normalizeRecipient(payee.to))
    const own = accounts.find(isAt)
    return (
      findContact(contacts, payee.to)?.label ??
      (own && nameOfAccount(own)) ??
      (isOwnPostQuantum(payee, known()) ? t('recipient.postQuantum') : undefined)
    )
  }

  const notesOn = (payee: Payee): RecipientNote[] => {
    const network =
      payee.networkName ??
      effectiveNetworks(useSettingsStore.getState()).find(({ id }) => id === payee.network)?.name ??
      coinNetwork(payee.network)?.name ??
      payee.network
    const exchange = t('recipient.exchange', { network })
    const texts: Record<RecipientCode, string> = {
      nobodys: t('recipient.nobodys'),
      coin: t('recipient.coin'),
      elsewhere: t('recipient.elsewhere', { network }),
      otherNetworks: t('recipient.otherNetworks', { network }),
      persona: t('recipient.persona'),
      mail: t('recipient.mail'),
      'mail-fees': t('recipient.mail'),
      author: t('recipient.author'),
      onLens: t('recipient.onLens', { network }),
      unread: common('common.checking'),
      likeBitcoins: t('recipient.likeBitcoins', { network }),
      short: t('recipient.short'),
      lookalike: t('recipient.lookalike'),
      'self-send': t('recipient.self'),
      'known-contact': t('recipient.savedAs', { name: findContact(contacts, payee.to)?.label ?? '' }),
      'new-here': exchange,
      'new-recipient': joinSentences(
        transactionT('send.warn.new'),
        isHexAddress(payee.to.trim()) && exchange,
        ALIKE.includes(payee.network) && t('recipient.alike', { network }),
      ),
    }
    return recipientCodes(payee, known()).map((code) => ({
      code,
      tone: TONES[code],
      text: texts[code],
      missing: isRefusal(code) ? (code === 'unread' ? texts.unread : t('recipient.another')) : undefined,
    }))
  }

  return {
    nameOf,
    notesOn,
    isOwnPq: (payee: Payee) => isOwnPostQuantum(payee, known()),
    /** The dollars that a coin is worth. Null is unknown, not zero. */
    priceOf: (network: string, coin: PaidCoin) => usdPriceIn(homeHoldings(queries, account), network, coin),
    /** The same of the coin that the network's fee is paid in. */
    coinPriceOf: (network: string) => {
      const coin = chainById(network)?.gasToken
      return coin ? usdPriceIn(homeHoldings(queries, account), network, { symbol: coin.symbol }) : null
    },
    /** For a review. `more` is what else speaks for a second look. */
    party: (payee: NamedPayee, more: readonly PartyNote[] = []): Reviewed => {
      const { to, network, fee, name = nameOf(payee) } = payee
      const isFirstHere = paid && !wasPaidOn(paid, network, to)
      const dear = { tone: 'bad', text: transactionT('pending.fee.overHalfPayment') } as const
      return {
        label: common('common.to'),
        name: name ?? sendT('review.noName'),
        address: to,
        stranger: name === undefined,
        notes: [
          // The name stands right above.
          ...notesOn({ isFirstHere, ...payee }).filter(({ code }) => code !== 'known-contact'),
          ...(fee && isFeeDear(fee) ? [dear] : []),
          ...more,
        ],
      }
    },
  }
}

/** They write addresses alike, and what goes to one of another network is lost. */
const ALIKE = ['sui', 'aptos', 'starknet']

const TONES: Readonly<Record<RecipientCode, PartyNote['tone']>> = {
  nobodys: 'bad',
  coin: 'bad',
  elsewhere: 'bad',
  otherNetworks: 'bad',
  persona: 'bad',
  mail: 'bad',
  'mail-fees': 'bad',
  author: 'bad',
  onLens: 'bad',
  unread: 'info',
  likeBitcoins: 'bad',
  short: 'bad',
  lookalike: 'bad',
  'self-send': 'bad',
  'known-contact': 'info',
  'new-recipient': 'wait',
  'new-here': 'wait',
}
