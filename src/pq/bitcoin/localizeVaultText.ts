/*
 * Translates refusals by their wording. A thrown error carries only an English sentence, so the
 * text is compared with each English template, the values in its gaps are picked out, and the same
 * key is looked up in the dictionary with those values filled in. The English table thus does two
 * jobs: it is what gets recognised and what an English reader sees. Text that fits no template
 * passes through unchanged, which also means that a sentence reworded where it is thrown, but not
 * here, shows up in English without any error.
 */
import { type Translate, defineDictionary } from '#app/i18n/defineDictionary.ts'
import { templateMatcher } from '#app/i18n/templateMatcher.ts'

// The key ring, the search and the chain's client refuse in English: a worker has no dictionaries. These are the sentences
// that a person can meet.

const ENGLISH = {
  planned: 'This vault key is already planned for another transaction. Cancel that one first.',
  reuse: 'one-time key {key}… already signed transaction {txid}; it must never sign another',
  noPlan: 'There is no planned spend for this vault key.',
  stalePlan: 'Refusing: the stored plan fails its own policy check',
  notAddress: 'Refusing: the destination is not a {network} address ({reason})',
  usedDestination: 'Refusing: the destination is a vault address that is already used',
  highFee: "Refusing: the fee is above the vault's ceiling",
  smallCoin: 'Refusing: this vault output is too small to pay that fee',
  dust: 'Refusing: the amount is below what the network relays (dust)',
  dustChange: 'Refusing: the change would be below what the network relays; send less, or send everything',
  changeWaits: 'Refusing: the change key already waits for the change of another spend',
  changeUsed: 'Refusing: the change key has already been used',
  wrongCoin: 'Refusing to sign: a coin is not worth what the explorer said.',
  closed: 'Refusing: the Bitcoin vault is not open on mainnet yet (it opens after independent review)',
  noLedger: "The vault's one-time ledger is not available on this device, so nothing can be signed.",
  unsigned: 'This vault key has not signed a spend, so there is nothing to speed up.',
  smallBump: 'Refusing: the coins do not cover that fee',
  oldView: "The vault's view of the chain is out of date. Refresh it before sending.",
  gone: 'The vault output this spend uses is no longer unspent on the chain. Nothing was signed.',
  otherValue: "The vault output's value on the chain differs from the plan. Nothing was signed.",
  unconfirmed: 'The vault output is not confirmed yet. Nothing was signed.',
  usedElsewhere: 'This vault key has already spent another coin. Nothing was signed.',
  busy: 'The Bitcoin data source is rate-limiting this device. Wait a minute and refresh.',
  down: 'The Bitcoin data source answers with an error (HTTP {status}). Try again later.',
  stuck: 'The search stopped making progress on this device.',
  replaced: 'Another payment was planned for this vault key since. Nothing was signed.',
  larger:
    'A larger deposit has come to the same vault key, which can spend only one. Cancel this payment and send that one. Nothing was signed.',
  partHistory: 'The history that the explorer gave lacks this deposit. Nothing was signed.',
  cancelled: 'The search was cancelled. Nothing was signed.',
} as const

/**
 * The `en` table is `ENGLISH` itself, so recognition and display can't drift apart. The other
 * languages use the same keys, and a new refusal needs its sentence in each of them. Names in
 * braces have to stay as they are, because values are handed over by name: `reuse` needs `{key}`
 * and `{txid}` in every language, though they may stand anywhere in the sentence. The wording is
 * free otherwise. The Chinese `stalePlan`, for one, adds that the person should cancel and prepare
 * the transfer again, which the English doesn't say.
 */
const { t } = defineDictionary({
  en: ENGLISH,
  zh: {
    planned: '这个金库地址已经准备了另一笔转账。先取消那一笔。',
    reuse: '一次性密钥 {key}… 已经签过交易 {txid}，不能再签另一笔。',
    noPlan: '这个金库地址没有准备好的转账。',
    stalePlan: '准备好的转账不再符合金库的规则，所以没有签名。取消后重新准备。',
    notAddress: '这不是 {network} 的地址（{reason}）。',
    usedDestination: '这个金库地址已经用过，转到那里的 Bitcoin 会取不出来。换一个地址。',
    highFee: '网络费超过金库的上限。降低费率后再试。',
    smallCoin: '这笔存款不够付网络费。降低费率或换一笔。',
    dust: '金额太小，网络不会转发。',
    dustChange: '找零太小，网络不会转发。转少一点，或者全部转出。',
    changeWaits: '另一笔转账的找零会到同一个地址。刷新后再试。',
    changeUsed: '找零地址已经用过。刷新后再试。',
    wrongCoin: '区块浏览器给出的金额不对，所以没有签名。稍后再试。',
    closed: 'Bitcoin 金库在主网上还没有开放，要等独立审查之后。',
    noLedger: '这台设备读不到金库的记录，所以没有签名。',
    unsigned: '这个金库地址还没有签过转账，没有可以加速的。',
    smallBump: '这些 Bitcoin 不够付这笔网络费。',
    oldView: '金库的数据已经过时。先刷新再转账。',
    gone: '这笔存款已经不在链上了，所以没有签名。',
    otherValue: '链上的金额和准备时不同，所以没有签名。',
    unconfirmed: '这笔存款还没有确认，所以没有签名。',
    usedElsewhere: '这个金库地址已经转出过另一笔存款，所以没有签名。',
    busy: '查询太频繁，Bitcoin 数据服务暂时不回应。等一分钟再刷新。',
    down: 'Bitcoin 数据服务没有正常回应（HTTP {status}）。稍后再试。',
    stuck: '这台设备上的搜索停住了。什么都没有签名，可以再试。',
    replaced: '这个金库地址后来准备了另一笔转账，所以没有签名。',
    larger: '同一个金库地址收到了一笔更大的存款，而它只能转出一笔。取消这笔转账，改转更大的那笔。没有签名。',
    partHistory: '区块浏览器给出的记录里没有这笔存款，所以没有签名。稍后再试。',
    cancelled: '搜索已取消。什么都没有签名。',
  },
  ja: {
    planned: 'この金庫アドレスでは、別の送金がすでに準備されています。先にそちらを取り消してください。',
    reuse: '1回限りの鍵{key}…は、すでに取引{txid}に署名しています。別の取引には署名できません。',
    noPlan: 'この金庫アドレスには、準備された送金がありません。',
    stalePlan:
      '準備した送金が金庫のルールに合わなくなったため、署名していません。取り消して準備し直してください。',
    notAddress: '{network}のアドレスではありません（{reason}）。',
    usedDestination:
      'この金庫アドレスは使用済みです。送ったBitcoinを取り出せなくなります。別のアドレスを使ってください。',
    highFee: 'ネットワーク手数料が金庫の上限を超えています。手数料率を下げてください。',
    smallCoin:
      'この入金額では、ネットワーク手数料を払えません。手数料率を下げるか、別の入金を選んでください。',
    dust: '金額が小さすぎて、ネットワークで送れません。',
    dustChange: 'おつりが小さすぎて、ネットワークで送れません。金額を減らすか、全額を送ってください。',
    changeWaits: '別の送金のおつりが、同じアドレスに届く予定です。更新してからもう一度試してください。',
    changeUsed: 'おつりのアドレスは使用済みです。更新してからもう一度試してください。',
    wrongCoin:
      'ブロックエクスプローラーの金額が正しくないため、署名していません。あとでもう一度試してください。',
    closed: 'Bitcoinの金庫は、まだメインネットでは使えません。第三者の検証後に開きます。',
    noLedger: 'この端末で金庫の記録を読めないため、署名していません。',
    unsigned: 'この金庫アドレスはまだ送金に署名していないため、早める処理がありません。',
    smallBump: 'このBitcoinでは、手数料に足りません。',
    oldView: '金庫の情報が古くなっています。更新してから送ってください。',
    gone: 'この入金はすでに使われているため、署名していません。',
    otherValue: 'オンチェーンの金額が準備したときと違うため、署名していません。',
    unconfirmed: 'この入金はまだ確定していないため、署名していません。',
    usedElsewhere: 'この金庫アドレスからは、すでに別の入金が送られています。署名していません。',
    busy: '問い合わせが多いため、Bitcoinのデータサービスが応答を控えています。1分待ってから更新してください。',
    down: 'Bitcoinのデータサービスが正しく応答していません（HTTP {status}）。あとでもう一度試してください。',
    stuck: 'この端末での検索が進まなくなりました。署名はしていません。もう一度試せます。',
    replaced: 'この金庫アドレスには、その後に別の送金が準備されました。署名していません。',
    larger:
      '同じ金庫アドレスに、より大きな入金がありました。送れるのは1件だけです。この送金を取り消し、大きい方を送ってください。署名していません。',
    partHistory:
      'ブロックエクスプローラーの履歴にこの入金がないため、署名していません。あとでもう一度試してください。',
    cancelled: '検索を取り消しました。署名はしていません。',
  },
  ko: {
    planned: '이 금고 주소에는 이미 다른 송금이 준비돼 있어요. 그 송금을 먼저 취소해 주세요.',
    reuse: '한 번만 쓰는 키 {key}…는 이미 거래 {txid}에 서명했어요. 다른 거래에는 서명할 수 없어요.',
    noPlan: '이 금고 주소에는 준비된 송금이 없어요.',
    stalePlan: '준비한 송금이 금고 규칙에 더는 맞지 않아서 서명하지 않았어요. 취소하고 다시 준비해 주세요.',
    notAddress: '{network} 주소가 아니에요({reason}).',
    usedDestination: '이미 쓴 금고 주소예요. 여기로 보낸 Bitcoin은 꺼낼 수 없게 돼요. 다른 주소를 써 주세요.',
    highFee: '네트워크 수수료가 금고의 한도를 넘어요. 수수료율을 낮춰 주세요.',
    smallCoin: '이 입금으로는 네트워크 수수료를 낼 수 없어요. 수수료율을 낮추거나 다른 입금을 골라 주세요.',
    dust: '금액이 너무 작아서 네트워크가 전달하지 않아요.',
    dustChange: '잔돈이 너무 작아서 네트워크가 전달하지 않아요. 금액을 줄이거나 전부 보내 주세요.',
    changeWaits: '다른 송금의 잔돈이 같은 주소로 와요. 새로고침한 뒤 다시 시도해 주세요.',
    changeUsed: '잔돈을 받을 주소가 이미 쓰였어요. 새로고침한 뒤 다시 시도해 주세요.',
    wrongCoin: '블록 탐색기가 알려 준 금액이 맞지 않아서 서명하지 않았어요. 나중에 다시 시도해 주세요.',
    closed: 'Bitcoin 금고는 아직 메인넷에서 쓸 수 없어요. 독립적인 검증 뒤에 열려요.',
    noLedger: '이 기기에서 금고 기록을 읽을 수 없어서 서명하지 않았어요.',
    unsigned: '이 금고 주소는 아직 송금에 서명하지 않아서 속도를 높일 거래가 없어요.',
    smallBump: '이 Bitcoin으로는 그 수수료를 낼 수 없어요.',
    oldView: '금고 정보가 오래됐어요. 새로고침한 뒤 보내 주세요.',
    gone: '이 입금은 이제 온체인에 없어서 서명하지 않았어요.',
    otherValue: '온체인 금액이 준비할 때와 달라서 서명하지 않았어요.',
    unconfirmed: '이 입금은 아직 확인되지 않아서 서명하지 않았어요.',
    usedElsewhere: '이 금고 주소에서는 이미 다른 입금을 보냈어요. 서명하지 않았어요.',
    busy: '조회가 너무 잦아서 Bitcoin 데이터 서비스가 잠시 응답하지 않아요. 1분 뒤에 새로고침해 주세요.',
    down: 'Bitcoin 데이터 서비스가 제대로 응답하지 않아요(HTTP {status}). 나중에 다시 시도해 주세요.',
    stuck: '이 기기에서 검색이 멈췄어요. 서명한 것은 없어요. 다시 시도할 수 있어요.',
    replaced: '이 금고 주소에 그 뒤 다른 송금이 준비됐어요. 서명하지 않았어요.',
    larger:
      '같은 금고 주소에 더 큰 입금이 들어왔어요. 이 주소에서는 하나만 보낼 수 있어요. 이 송금을 취소하고 더 큰 입금을 보내 주세요. 서명하지 않았어요.',
    partHistory: '블록 탐색기의 기록에 이 입금이 없어서 서명하지 않았어요. 나중에 다시 시도해 주세요.',
    cancelled: '검색을 취소했어요. 서명한 것은 없어요.',
  },
})

/** What `humanizeError` said, in the person's language where it is a sentence of the vault. */
export function localizeVaultText(text: string): string {
  // `Object.entries` gives its keys as plain strings, which is why `t` is taken here as a function
  // of any string. The keys still come from `ENGLISH` and so exist in the dictionary; a key from
  // elsewhere would get past the compiler unnoticed.
  const say = t as Translate as (key: string, values?: Record<string, string>) => string
  // Goes through the table in the order it is written and stops at the first template that fits.
  // Should two templates ever fit the same text, the upper one wins, so a general sentence belongs
  // below a more specific one.
  for (const [key, template] of Object.entries(ENGLISH)) {
    // The template stands for a family of sentences. With `The Bitcoin data source answers with an
    // error (HTTP {status}). Try again later.` a text that says HTTP 503 matches, and `groups`
    // holds `status: '503'`, which the Chinese sentence then shows in its own brackets.
    const match = templateMatcher(template).exec(text)
    // A template without braces has no named groups, so `groups` is undefined and the sentence is
    // used as it stands. Captured values go in untranslated: the `{reason}` of `notAddress` stays
    // as the thrower wrote it, even within a Chinese sentence.
    if (match) return say(key, match.groups)
  }
  // Other errors end here, among them those that `humanizeError` has already put into the person's
  // language, so a caller can pass every message through.
  return text
}
