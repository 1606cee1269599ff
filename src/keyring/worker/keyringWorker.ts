import type { KeyringRequest } from '#keyring/protocol.ts'
import { kvStore } from '#lib/kvStore.ts'

import { handleKeyringMessage } from './handleKeyringMessage.ts'
import { Keyring } from './Keyring.ts'

const keyring = new Keyring(kvStore)

self.addEventListener('message', ({ data }: MessageEvent<KeyringRequest>) => {
  void handleKeyringMessage(keyring, data, (reply) => self.postMessage(reply))
})
