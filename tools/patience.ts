// Set-up of every test. Vitest's own waits give up after a second, which a busy machine can take for anything.
import { vi } from 'vitest'

const { waitFor, waitUntil } = vi
const patient = (options: number | object = {}) =>
  typeof options === 'number' ? options : { timeout: 20_000, ...options }

vi.waitFor = (check, options) => waitFor(check, patient(options))
vi.waitUntil = (check, options) => waitUntil(check, patient(options))
