/** A page of the world itself, plain and without scripts. `body` is HTML: put texts of others through `escape`. */
export function page(title: string, body: string, status = 200): Response {
  const html = `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${escape(title)}</title>
<link rel="icon" href="data:,">
<link rel="stylesheet" href="/world/page.css">
<main>
<h1>${escape(title)}</h1>
${body}
</main>
</html>`
  return new Response(html, {
    status,
    headers: {
      'content-type': 'text/html; charset=utf-8',
      'content-security-policy':
        "default-src 'none'; style-src 'self'; img-src data:; form-action 'self'; base-uri 'none'",
    },
  })
}

export function escape(text: string): string {
  return text
    .replaceAll('&', '&amp;')
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;')
    .replaceAll('"', '&quot;')
}

export function facts(rows: Readonly<Record<string, string>>): string {
  const lines = Object.entries(rows).map(
    ([name, value]) => `<dt>${escape(name)}</dt><dd>${escape(value)}</dd>`,
  )
  return `<dl>${lines.join('')}</dl>`
}

export const STYLE = `
:root { color-scheme: dark; --ink: #f6f4fb; --soft: #b5adc6; --pane: #120e1d; --edge: #5d5570; --light: #a495ff; }
body { margin: 0; background: #050409; color: var(--ink); font: 16px/1.5 system-ui, sans-serif; }
main { max-width: 26rem; margin: 0 auto; padding: 36px 20px 72px; }
h1 { margin: 0 0 8px; font-size: 30px; font-weight: 600; line-height: 1.2; }
h2 { margin: 44px 0 8px; font-size: 18px; font-weight: 600; }
p { margin: 0 0 16px; color: var(--soft); }
label { display: block; margin: 16px 0 6px; font-size: 14px; color: var(--soft); }
input, select { box-sizing: border-box; width: 100%; height: 52px; padding: 0 16px; border: 1px solid var(--edge); border-radius: 16px; background: #0a0811; color: inherit; font: inherit; }
input[name=address] { font: 14px ui-monospace, monospace; }
button { min-height: 44px; padding: 0 20px; border: 0; border-radius: 26px; background: #221a36; color: inherit; font: 600 15px system-ui, sans-serif; cursor: pointer; }
button.main { width: 100%; min-height: 54px; margin: 16px 0; background: #624fc4; color: #fff; font-size: 16px; }
a { color: var(--light); }
:focus-visible { outline: 2px solid var(--light); outline-offset: 2px; }
summary { padding: 12px 0; cursor: pointer; color: var(--light); }
[role=status] { padding: 16px; border-radius: 16px; background: var(--pane); color: var(--ink); white-space: pre-line; overflow-wrap: anywhere; }
[role=status]:empty { display: none; }
.pair { display: flex; gap: 12px; align-items: end; }
.pair > * { flex: 1; }
.pair > button { flex: none; height: 52px; }
ul { margin: 0; padding: 0; list-style: none; }
li { display: flex; justify-content: space-between; align-items: center; gap: 12px; padding: 6px 0; }
dl { margin: 24px 0; padding: 8px 16px; border-radius: 16px; background: var(--pane); }
dt { padding-top: 10px; font-size: 13px; color: var(--soft); }
dd { margin: 0; padding-bottom: 10px; overflow-wrap: anywhere; }
`
