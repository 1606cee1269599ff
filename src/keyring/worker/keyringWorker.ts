import type { KeyringRequest } from '#keyring/protocol.ts'
import { kvStore } from '#lib/kvStore.ts'

import { handleKeyringMessage } from './handleKeyringMessage.ts'
import { Keyring } from './Keyring.ts'
import { warmUp } from './warmUp.ts'

const keyring = new Keyring(kvStore)
const endWarmUp = warmUp()

self.addEventListener('message', ({ data }: MessageEvent<KeyringRequest>) => {
  if (data.method === 'unlock') endWarmUp()
  void handleKeyringMessage(keyring, data, (reply) => self.postMessage(reply))
})
