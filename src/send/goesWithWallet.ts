import { savedPeople, nameOf, peopleOf } from '#app/contacts/people.ts'
import { useAddressBookStore } from '#app/contacts/useAddressBookStore.ts'
import { defineDictionary } from '#app/i18n/defineDictionary.ts'
import type { LeavingNote } from '#app/session/LeavingNote.ts'
import { lookAtPayment } from '#chains/lookAtPayment.ts'
import { paymentTitle } from '#chains/paymentTitle.ts'
import { isOpenPayment, type Payment, payeeOf, readPayments } from '#chains/payments.ts'
import { sendKeys } from '#config/storageKeys/send.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { asRecord } from '#lib/asValue.ts'
import { shortAddress } from '#lib/format/address.ts'
import { formatAmount } from '#lib/format/amount.ts'
import { kvStore } from '#lib/kvStore.ts'
import { withTimeout } from '#lib/withTimeout.ts'

import { refreshPayLinks } from './pay/links/payLinkRecords.ts'
import { isEnded } from './pending/shownPayments.ts'

const { t } = defineDictionary({
  en: {
    payments:
      'Still on its way: {payments}. Wait until it has arrived. Its record goes with the wallet, and what isn’t remembered is easily paid twice.',
    payment:
      'A payment may still be on its way. Wait until it has arrived. Its record goes with the wallet, and what isn’t remembered is easily paid twice.',
    links:
      'Pay links that nobody has claimed hold your money. Take it back first, or keep the links: nothing else leads to it.',
  },
  zh: {
    payments: '还在转账中：{payments}。先等它到账。这条记录会随钱包一起移除，之后很容易重复转账。',
    payment: '可能还有一笔转账没有到账，先等一等。这条记录会随钱包一起移除，之后很容易重复转账。',
    links: '没人领取的转账链接里还有你的钱。先取回，或者保存好链接，没有别的办法找回。',
  },
  ja: {
    payments:
      'まだ送金中です：{payments}。届くまで待ってください。記録もウォレットと一緒に消えるため、二重に送ってしまうおそれがあります。',
    payment:
      'まだ届いていない送金があるかもしれません。届くまで待ってください。記録もウォレットと一緒に消えるため、二重に送ってしまうおそれがあります。',
    links:
      'まだ受け取られていない送金リンクには、お金が入ったままです。先に取り戻すか、リンクを保管してください。ほかに戻す方法はありません。',
  },
  ko: {
    payments:
      '아직 보내는 중이에요: {payments}. 도착할 때까지 기다려 주세요. 기록도 지갑과 함께 사라져서 같은 돈을 두 번 보내기 쉬워요.',
    payment:
      '아직 도착하지 않은 송금이 있을 수 있어요. 도착할 때까지 기다려 주세요. 기록도 지갑과 함께 사라져서 같은 돈을 두 번 보내기 쉬워요.',
    links:
      '아무도 받지 않은 송금 링크에는 돈이 남아 있어요. 먼저 돌려받거나 링크를 보관해 두세요. 다른 방법으로는 되찾을 수 없어요.',
  },
})

/** As long as Bitcoin's nodes keep a transaction that waits. */
const FOLLOWED_MS = 14 * 24 * 3_600_000

/** Somebody waits for the answer before they remove the wallet. */
const ANSWER_MS = 4000

/** A locked wallet doesn't tell whom it pays. */
export async function goesWithWallet(accounts: readonly WalletAccount[]): Promise<LeavingNote[]> {
  const [open, links] = await Promise.all([readOpenPayments(), readPayLinks()])
  const hasLinks = links.some((link) => ['pending', 'open'].includes(String(asRecord(link)['status'])))
  const named = { payments: open.map(titleOf).join(', ') }
  const texts = [
    ...(open.length > 0 ? [accounts.length > 0 ? t('payments', named) : t('payment')] : []),
    ...(hasLinks ? [t('links')] : []),
  ]
  return texts.map((text) => ({ tone: 'bad', text }))
}

/** Home only follows those of the open account. */
async function readOpenPayments(): Promise<Payment[]> {
  const open = (await readPayments()).filter(
    (one) => isOpenPayment(one) && !one.unlisted && !one.dismissed && Date.now() - one.at < FOLLOWED_MS,
  )
  const looks = await Promise.all(open.map((one) => withTimeout(lookAtPayment(one), ANSWER_MS)))
  return open.filter((_, place) => !isEnded(looks[place]) && looks[place]?.is !== 'over')
}

/** Of all accounts. Whether somebody has claimed one is only looked up while their list is open. */
async function readPayLinks(): Promise<unknown[]> {
  const owners = (await kvStore.keys(sendKeys.payLinks)).map((key) => key.slice(sendKeys.payLinks.length))
  await withTimeout(Promise.allSettled(owners.map(refreshPayLinks)), ANSWER_MS)
  return (await kvStore.all(sendKeys.payLinks)).flat()
}

function titleOf(payment: Payment): string {
  const { amount, coin } = payment
  const to = payeeOf(payment)
  const { contacts } = useAddressBookStore.getState()
  const name =
    paymentTitle(payment) || (to && (nameOf(to, peopleOf(savedPeople(contacts))) ?? shortAddress(to)))
  const sum = amount === null ? coin.symbol : `${formatAmount(amount, 8)} ${coin.symbol}`
  return name ? `${sum} (${name})` : sum
}
