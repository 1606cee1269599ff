import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { t: signatureT } = defineDictionary({
  en: {
    version: 'Unknown receipt version.',
    unsigned: 'Unsigned receipt.',
    scheme: 'Unknown signature scheme "{scheme}".',
    unreadable: 'Signature does not parse.',
    forged: 'Signature was not made by the address on the receipt — the receipt was altered or forged.',
  },
  zh: {
    version: '未知的凭证版本。',
    unsigned: '凭证没有签名。',
    scheme: '未知的签名方式“{scheme}”。',
    unreadable: '无法读取签名。',
    forged: '签名不是由凭证上的地址所签：凭证被改动过，或是伪造的。',
  },
  ja: {
    version: '控えのバージョンが不明です。',
    unsigned: '署名のない控えです。',
    scheme: '署名の方式「{scheme}」は不明です。',
    unreadable: '署名を読み取れません。',
    forged: '控えにあるアドレスの署名ではありません。控えは変更されたか、偽造されたものです。',
  },
  ko: {
    version: '알 수 없는 영수증 버전이에요.',
    unsigned: '서명이 없는 영수증이에요.',
    scheme: '알 수 없는 서명 방식이에요: “{scheme}”',
    unreadable: '서명을 읽을 수 없어요.',
    forged: '영수증에 적힌 주소의 서명이 아니에요. 영수증이 바뀌었거나 위조됐어요.',
  },
})
