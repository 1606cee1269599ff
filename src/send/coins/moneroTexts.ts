import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { useT: useMoneroSendT } = defineDictionary({
  en: {
    'xmr.feePriority': 'Speed',
    'xmr.priority.1': 'Slow',
    'xmr.priority.2': 'Normal',
    'xmr.priority.3': 'Fast',
    'xmr.priority.4': 'Fastest',
    'xmr.usualFee': 'The network fee is about {fee} XMR.',
    'xmr.fee': 'Network fee',
    'xmr.feeNote.amount':
      'The network fee comes on top. What comes back as change is locked for about 20 minutes.',
    'xmr.feeNote.sweep': 'This is all you can send now. The network fee comes off it.',
  },
  zh: {
    'xmr.feePriority': '速度',
    'xmr.priority.1': '慢',
    'xmr.priority.2': '普通',
    'xmr.priority.3': '快',
    'xmr.priority.4': '最快',
    'xmr.usualFee': '网络费约 {fee} XMR。',
    'xmr.fee': '网络费',
    'xmr.feeNote.amount': '网络费另计。找零会锁定约 20 分钟。',
    'xmr.feeNote.sweep': '这是现在能转出的全部余额，网络费从中扣除。',
  },
  ja: {
    'xmr.feePriority': '速さ',
    'xmr.priority.1': '遅い',
    'xmr.priority.2': '標準',
    'xmr.priority.3': '速い',
    'xmr.priority.4': '最速',
    'xmr.usualFee': 'ネットワーク手数料は約{fee} XMRです。',
    'xmr.fee': 'ネットワーク手数料',
    'xmr.feeNote.amount': 'ネットワーク手数料は別にかかります。お釣りは約20分間ロックされます。',
    'xmr.feeNote.sweep': '今送れる全額です。ネットワーク手数料はここから引かれます。',
  },
  ko: {
    'xmr.feePriority': '속도',
    'xmr.priority.1': '느림',
    'xmr.priority.2': '보통',
    'xmr.priority.3': '빠름',
    'xmr.priority.4': '가장 빠름',
    'xmr.usualFee': '네트워크 수수료는 약 {fee} XMR이에요.',
    'xmr.fee': '네트워크 수수료',
    'xmr.feeNote.amount': '네트워크 수수료는 따로 나가요. 잔돈은 약 20분 동안 잠겨요.',
    'xmr.feeNote.sweep': '지금 보낼 수 있는 전액이에요. 네트워크 수수료는 여기서 빠져요.',
  },
})
