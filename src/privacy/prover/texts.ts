/*
 * Holds what `proveOnDevice` tells the person, in four languages: `proving` goes to `onProgress`
 * at the start, and `stopped` is thrown when the worker dies.
 */
import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { t: proverT } = defineDictionary({
  en: {
    proving: 'Proving on this device… (this one takes a few seconds)',
    stopped: 'The prover stopped unexpectedly.',
  },
  zh: {
    proving: '正在这台设备上生成证明…（需要几秒钟）',
    stopped: '证明程序意外停止了。',
  },
  ja: {
    proving: 'この端末で証明を作成中…（数秒かかります）',
    stopped: '証明の作成が途中で止まりました。',
  },
  ko: {
    proving: '이 기기에서 증명을 만드는 중… (몇 초 걸려요)',
    stopped: '증명 작업이 예기치 않게 멈췄어요.',
  },
})
