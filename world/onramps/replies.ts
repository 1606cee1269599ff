export const script = (code: string) => new Response(code, { headers: { 'content-type': 'text/javascript' } })

export const htmlPage = (title: string, body: string) =>
  new Response(`<!doctype html><title>${title}</title><body><h1>${title}, in the local world</h1>${body}`, {
    headers: { 'content-type': 'text/html; charset=utf-8' },
  })
