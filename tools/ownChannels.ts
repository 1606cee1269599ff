// Set-up of every test. Node carries a channel to all threads of a process, as a browser does to all tabs of a profile: two
// test files at once would hear each other.
const file = crypto.randomUUID()

globalThis.BroadcastChannel = class extends BroadcastChannel {
  constructor(name: string) {
    super(`${name} ${file}`)
  }
}
