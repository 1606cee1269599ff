// How this device calls its own check of the person who holds it.

import { defineDictionary, useLocaleStore } from '#app/i18n/defineDictionary.ts'

/**
 * `biometricWords` builds its keys as kind, dot, form, so a new kind needs all four forms in every
 * language here. `withIt` is a whole phrase and not made from `name`, because word order differs:
 * English puts "with" in front, while Japanese and Korean add a particle behind the noun.
 */
const { t } = defineDictionary({
  en: {
    'face-id.name': 'Face ID',
    'face-id.Name': 'Face ID',
    'face-id.withIt': 'with Face ID',
    'face-id.unlock': 'Face ID',
    'fingerprint.name': 'fingerprint',
    'fingerprint.Name': 'Fingerprint',
    'fingerprint.withIt': 'with your fingerprint',
    'fingerprint.unlock': 'fingerprint unlock',
    'passkey.name': 'passkey',
    'passkey.Name': 'Passkey',
    'passkey.withIt': 'with a passkey',
    'passkey.unlock': 'passkey unlock',
  },
  zh: {
    'face-id.name': 'Face ID',
    'face-id.Name': 'Face ID',
    'face-id.withIt': '使用 Face ID',
    'face-id.unlock': 'Face ID',
    'fingerprint.name': '指纹',
    'fingerprint.Name': '指纹',
    'fingerprint.withIt': '使用指纹',
    'fingerprint.unlock': '指纹解锁',
    'passkey.name': '通行密钥',
    'passkey.Name': '通行密钥',
    'passkey.withIt': '使用通行密钥',
    'passkey.unlock': '通行密钥解锁',
  },
  ja: {
    'face-id.name': 'Face ID',
    'face-id.Name': 'Face ID',
    'face-id.withIt': 'Face IDで',
    'face-id.unlock': 'Face ID',
    'fingerprint.name': '指紋認証',
    'fingerprint.Name': '指紋認証',
    'fingerprint.withIt': '指紋認証で',
    'fingerprint.unlock': '指紋ロック解除',
    'passkey.name': 'パスキー',
    'passkey.Name': 'パスキー',
    'passkey.withIt': 'パスキーで',
    'passkey.unlock': 'パスキーでのロック解除',
  },
  ko: {
    'face-id.name': 'Face ID',
    'face-id.Name': 'Face ID',
    'face-id.withIt': 'Face ID로',
    'face-id.unlock': 'Face ID',
    'fingerprint.name': '지문',
    'fingerprint.Name': '지문',
    'fingerprint.withIt': '지문으로',
    'fingerprint.unlock': '지문 잠금 해제',
    'passkey.name': '패스키',
    'passkey.Name': '패스키',
    'passkey.withIt': '패스키로',
    'passkey.unlock': '패스키 잠금 해제',
  },
})

export type BiometricKind = 'face-id' | 'fingerprint' | 'passkey'

export interface BiometricWords {
  kind: BiometricKind
  name: string
  /** At the start of a sentence. */
  Name: string
  /** "with Face ID", to end or begin a sentence about something done that way. */
  withIt: string
  unlock: string
}

/**
 * Judged from what the browser says about itself; no sensor is asked, so the answer picks words
 * and proves nothing about the hardware.
 */
export function biometricKind(
  device: Pick<Navigator, 'userAgent' | 'platform' | 'maxTouchPoints'>,
): BiometricKind {
  const { userAgent, platform, maxTouchPoints } = device
  // An iPad can pose as a Mac, and the touch points tell them apart: MacIntel with 5 gives
  // face-id, MacIntel with 0 falls through to passkey.
  if (/iphone|ipad|ipod/i.test(userAgent) || (/mac/i.test(platform) && maxTouchPoints > 1)) return 'face-id'
  // Whatever is neither Apple touch device nor Android ends as passkey, a Linux laptop with a
  // touch screen too.
  return /android/i.test(userAgent) ? 'fingerprint' : 'passkey'
}

/** In the language of the moment. */
export function biometricWords(): BiometricWords {
  const kind = biometricKind(navigator)
  return {
    kind,
    name: t(`${kind}.name`),
    Name: t(`${kind}.Name`),
    withIt: t(`${kind}.withIt`),
    unlock: t(`${kind}.unlock`),
  }
}

/** For screens, which draw again when the language changes. */
export function useBiometricWords(): BiometricWords {
  // The value is dropped on purpose: subscribing to the locale is what makes the component draw
  // again. Without it the old language would stay until something else redrew the screen.
  useLocaleStore((state) => state.locale)
  return biometricWords()
}
