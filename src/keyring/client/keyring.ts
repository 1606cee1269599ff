import { keyringOver } from './keyringOver.ts'
import { startKeyringWorker } from './startKeyringWorker.ts'

/** The only way to the keys. The first call starts the worker, which lives as long as the page. */
export const keyring = keyringOver(startKeyringWorker)
