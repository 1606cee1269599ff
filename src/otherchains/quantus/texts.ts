import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { useT: useQuantusT } = defineDictionary({
  en: {
    sub: 'A post-quantum network',
    addressNote: 'Only for QTC on Quantus.',
    deriving: 'Working out your address…',
    why: 'Why Quantus',
    why1: 'A large quantum computer could forge the signatures that most networks use today.',
    why2: 'Quantus signs every payment with ML-DSA, a standard that was made to withstand one.',
    why3: 'Its key comes from your recovery phrase, so there is nothing more to back up.',
  },
  zh: {
    sub: '后量子网络',
    addressNote: '只用于接收 Quantus 上的 QTC。',
    deriving: '正在生成地址…',
    why: '为什么用 Quantus',
    why1: '大型量子计算机可能伪造当今多数网络使用的签名。',
    why2: 'Quantus 的每笔转账都用 ML-DSA 签名，这是为抵御量子计算机而制定的标准。',
    why3: '它的密钥来自你的助记词，不需要另外备份。',
  },
  ja: {
    sub: '耐量子ネットワーク',
    addressNote: 'QuantusのQTC専用です。',
    deriving: 'アドレスを計算中…',
    why: 'Quantusとは',
    why1: '大規模な量子コンピューターは、今の多くのネットワークの署名を偽造できる可能性があります。',
    why2: 'Quantusはすべての送金に、それに耐えるために作られた標準のML-DSAで署名します。',
    why3: '鍵はリカバリーフレーズから作られるため、追加のバックアップは不要です。',
  },
  ko: {
    sub: '양자 내성 네트워크',
    addressNote: 'Quantus의 QTC만 받을 수 있어요.',
    deriving: '주소 계산 중…',
    why: '왜 Quantus인가요',
    why1: '대형 양자 컴퓨터는 지금 대부분의 네트워크가 쓰는 서명을 위조할 수 있어요.',
    why2: 'Quantus는 이에 견디도록 만든 표준인 ML-DSA로 모든 송금에 서명해요.',
    why3: '키는 복구 문구에서 나오므로 따로 백업할 것이 없어요.',
  },
})
