/** A socket whose other end is the test. */
export class FakeSocket extends EventTarget {
  readonly OPEN = 1
  readonly sent: Record<string, unknown>[] = []
  readyState = 0

  send(text: string): void {
    this.sent.push(JSON.parse(text) as Record<string, unknown>)
  }

  open(): void {
    this.readyState = 1
    this.dispatchEvent(new Event('open'))
  }

  say(frame: object): void {
    this.dispatchEvent(new MessageEvent('message', { data: JSON.stringify(frame) }))
  }

  close(): void {
    if (this.readyState === 3) return
    this.readyState = 3
    this.dispatchEvent(new Event('close'))
  }
}

export function fakeSockets() {
  const all: FakeSocket[] = []
  const last = () => {
    const socket = all.at(-1)
    if (!socket) throw new Error('No socket was opened.')
    return socket
  }
  const open = () => {
    all.push(new FakeSocket())
    return last() as unknown as WebSocket
  }
  return { all, last, open }
}
