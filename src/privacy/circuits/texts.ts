/*
 * Holds the texts that circuit proofs show, in English, Chinese, Japanese and Korean. Some are
 * progress steps that proveCircuit passes to `onStep`; others become the message of a UserError
 * when the build has no circuits, an amount doesn't fit, or a key or proof output isn't the
 * expected one. Callers import the lookup as `circuitT` and shorten it to `t`.
 */
import { defineDictionary } from '#app/i18n/defineDictionary.ts'

/**
 * A new key needs its text in all four languages, and `{index}` has to stay in each `unopened`
 * text, because the caller passes the entry's number under that name. The tests match part of the
 * English `disagrees` text, so rewording it means changing them too. The other three languages say
 * there that nothing was sent, which holds as long as outputs are checked before a transaction is
 * built, as prepareUpdateV1 does.
 */
export const { t: circuitT } = defineDictionary({
  en: {
    unavailable: 'This version of ZELVAR can’t prove changes of that older balance. It stays where it is.',
    loadingCircuit: 'Loading the circuit…',
    buildingWitness: 'Preparing the proof…',
    proving: 'Proving on this device… (this one takes a few seconds)',
    disagrees:
      'The prover’s outputs do not match what this wallet derives — the circuit and the wallet disagree.',
    otherNote: 'The note commitment is not the one this wallet sealed.',
    outOfRange: 'Amount out of range.',
    balanceOutOfRange: 'Balance out of range.',
    badRecipient: 'The recipient’s registered key is not valid.',
    cannotPay: 'The recipient’s registration is not one this wallet can pay.',
    otherViewingKey: 'The viewing key registered for this address belongs to another wallet.',
    otherViewer: 'This account’s confidential balance was not written by this wallet’s viewing key.',
    unopened:
      'Pending entry {index} does not open with this wallet’s viewing key — the key registered for this address belongs to another wallet.',
  },
  zh: {
    unavailable: '这个版本的 ZELVAR 无法为旧的私密余额生成证明，余额保持不变。',
    loadingCircuit: '正在加载证明程序…',
    buildingWitness: '正在准备证明…',
    proving: '正在这台设备上生成证明…（需要几秒钟）',
    disagrees: '证明结果与这个钱包的计算不符，没有发送任何交易。',
    otherNote: '证明中的付款与这个钱包加密的不符，没有发送任何交易。',
    outOfRange: '金额超出范围。',
    balanceOutOfRange: '余额超出范围。',
    badRecipient: '收款人登记的密钥无效。',
    cannotPay: '这个钱包无法向收款人登记的密钥付款。',
    otherViewingKey: '这个地址登记的查看密钥属于另一个钱包。',
    otherViewer: '这个账户的私密余额不是由此钱包的查看密钥写入的。',
    unopened: '这个钱包的查看密钥打不开第 {index} 条待入账记录：这个地址登记的密钥属于另一个钱包。',
  },
  ja: {
    unavailable:
      'このバージョンのZELVARでは、以前の方式の非公開残高を動かす証明を作成できません。残高はそのままです。',
    loadingCircuit: '証明プログラムを読み込み中…',
    buildingWitness: '証明の準備中…',
    proving: 'この端末で証明を作成中…（数秒かかります）',
    disagrees: '証明の結果が、このウォレットの計算と一致しません。何も送信していません。',
    otherNote: '証明された支払いが、このウォレットで暗号化したものと違います。何も送信していません。',
    outOfRange: '金額が範囲を超えています。',
    balanceOutOfRange: '残高が範囲を超えています。',
    badRecipient: '送り先に登録されている鍵が正しくありません。',
    cannotPay: '送り先に登録されている鍵には、このウォレットから送れません。',
    otherViewingKey: 'このアドレスに登録されている閲覧用の鍵は、別のウォレットのものです。',
    otherViewer: 'このアカウントの非公開残高は、このウォレットの閲覧用の鍵で書かれたものではありません。',
    unopened:
      '入金待ち{index}番は、このウォレットの閲覧用の鍵では開けません。このアドレスに登録されている鍵は、別のウォレットのものです。',
  },
  ko: {
    unavailable:
      '이 버전의 ZELVAR에서는 예전 방식의 비공개 잔액을 옮기는 증명을 만들 수 없어요. 잔액은 그대로 있어요.',
    loadingCircuit: '증명 프로그램 불러오는 중…',
    buildingWitness: '증명 준비 중…',
    proving: '이 기기에서 증명 만드는 중… (몇 초 걸려요)',
    disagrees: '증명 결과가 이 지갑의 계산과 달라요. 아무것도 보내지 않았어요.',
    otherNote: '증명된 송금이 이 지갑에서 암호화한 것과 달라요. 아무것도 보내지 않았어요.',
    outOfRange: '금액이 범위를 벗어났어요.',
    balanceOutOfRange: '잔액이 범위를 벗어났어요.',
    badRecipient: '받는 사람이 등록한 키가 올바르지 않아요.',
    cannotPay: '받는 사람이 등록한 키로는 이 지갑에서 보낼 수 없어요.',
    otherViewingKey: '이 주소에 등록된 보기 키는 다른 지갑의 것이에요.',
    otherViewer: '이 계정의 비공개 잔액은 이 지갑의 보기 키로 기록된 것이 아니에요.',
    unopened:
      '이 지갑의 보기 키로는 입금 대기 {index}번을 열 수 없어요. 이 주소에 등록된 키가 다른 지갑의 것이에요.',
  },
})
