import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import type { Duplex } from 'node:stream'

import { WebSocketServer } from 'ws'

import type { Reply } from './faults.ts'
import type { Socket } from './service.ts'
import { openSite } from './site.ts'

export interface ListenOptions {
  /** A free one when left out. */
  port?: number
  /** The folder of the built app. */
  dist?: string
}

export interface Listening {
  origin: string
  close: () => void
}

export interface Incoming {
  method: string
  url: URL
  headers: Headers
  bytes: Buffer
}

export interface Host {
  answer: (incoming: Incoming) => Promise<Reply | undefined>
  socket: (url: URL) => Socket | undefined
  /** Notes that nothing answers a request, and says so. */
  notHere: (incoming: Pick<Incoming, 'method' | 'url'>) => Response
  /** A page wanted to reach another host. */
  outside: (host: string) => void
  threw: (where: string, error: unknown) => void
}

/**
 * A broken connection to whoever asks. Where one only closes, a browser may repeat the request on another by itself, and
 * nobody can foresee when; a reply that contradicts itself is a failure at once.
 */
const BROKEN = 'HTTP/1.1 200 OK\r\nContent-Length: 1\r\nContent-Length: 2\r\n\r\n'

/** Puts the world and the built app on one address of this machine. */
export async function listen(
  { answer, socket, notHere, outside, threw }: Host,
  {
    port = Number(process.env['WORLD_PORT'] ?? 0),
    dist = join(import.meta.dirname, '../dist/local'),
  }: ListenOptions = {},
): Promise<Listening> {
  const site = openSite(dist)
  const serve = async (request: IncomingMessage, response: ServerResponse) => {
    const { method = 'GET', headers } = request
    // The address that the browser sees, which may be a proxy in front of us.
    const url = new URL(request.url ?? '/', `http://${headers.host ?? 'localhost'}`)
    if (request.url?.startsWith('http')) {
      outside(url.host)
      return void response.writeHead(502).end()
    }
    const parts: Buffer[] = []
    for await (const part of request) parts.push(part as Buffer)
    const incoming = {
      method,
      url,
      headers: new Headers(Object.entries(headers).map(([name, value]) => [name, String(value)])),
      bytes: Buffer.concat(parts),
    }
    let reply = await answer(incoming)
    if (!reply) {
      const wantsPage = headers.accept?.includes('text/html') ?? false
      const file = await site({ method, path: url.pathname, wantsPage })
      if (file) return void response.writeHead(200, file.headers).end(file.content)
      // A whole browser asks by itself for the icon of a page that names none.
      if (url.pathname === '/favicon.ico') return void response.writeHead(204).end()
      reply = notHere(incoming)
    }
    if (reply === 'silence') return
    if (reply === 'dropped') {
      request.socket.write(BROKEN)
      return request.socket.destroySoon()
    }
    response.writeHead(reply.status, Object.fromEntries(reply.headers))
    response.end(Buffer.from(await reply.arrayBuffer()))
  }
  const server = createServer((request, response) => {
    serve(request, response).catch((error: unknown) => {
      // A page that closes in the middle of an upload is nobody's fault.
      if (request.complete) threw(`${request.method} ${request.url}`, error)
      if (!response.headersSent) response.writeHead(500)
      response.end()
    })
  })
  // A browser that takes us for its proxy shows every host that a page wanted to reach.
  server.on('connect', ({ url = '' }: IncomingMessage, socket: Duplex) => {
    outside(url)
    socket.end('HTTP/1.1 502 Bad Gateway\r\n\r\n')
  })
  const sockets = new WebSocketServer({ noServer: true })
  server.on('upgrade', (request, wire, head) => {
    const url = new URL(request.url ?? '/', `http://${request.headers.host ?? 'localhost'}`)
    const service = socket(url)
    if (!service) {
      notHere({ method: 'WebSocket', url })
      return void wire.destroy()
    }
    sockets.handleUpgrade(request, wire, head, (open) => {
      const take = service({
        url,
        send: (text) => open.send(text),
        close: () => open.close(),
        onClose: (listener) => void open.once('close', listener),
      })
      const pass = async (data: Buffer) => take(data.toString())
      open.on('message', (data: Buffer) => {
        pass(data).catch((error: unknown) => threw(`WebSocket ${url.pathname}`, error))
      })
    })
  })
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject)
    server.listen(port, '127.0.0.1', resolve)
  })
  const origin = `http://localhost:${(server.address() as AddressInfo).port}`
  return {
    origin,
    close: () => {
      for (const one of sockets.clients) one.terminate()
      server.close()
      server.closeAllConnections()
    },
  }
}
