// node tools/skins/draw.mjs [skin…]: draws the pictures of the skins into public/skins.
import { mkdirSync, writeFileSync } from 'node:fs'

await import('#tools/typescript.mjs')
const { chromium } = await import('playwright-core')
const { findBrowser } = await import('#tools/browser.ts')
const { BUDDIES } = await import('./buddies.ts')
const { wallpaper } = await import('./wallpapers.ts')
const { skinById } = await import('#app/settings/core/skins.ts')

const folder = 'public/skins'
mkdirSync(folder, { recursive: true })
const wanted = process.argv.slice(2)
const browser = await chromium.launch(await findBrowser())
const page = await browser.newPage()

for (const [id, drawBuddy] of Object.entries(BUDDIES)) {
  if (wanted.length > 0 && !wanted.includes(id)) continue
  const buddy = drawBuddy()
  const ground = skinById(id).palette.bg
  await save(`${id}-buddy`, svg(400, 400, buddy), 528, 528, 0.86)
  for (const [side, wide, width, height] of [
    ['p', 520, 832, 1600],
    ['l', 1600, 1920, 1200],
  ]) {
    // Words stand on it too, not only panes: grey ones need a ground as dark as this.
    let dusk = 0
    while (
      dusk < 0.6 &&
      (await brightestGround(svg(wide, 1000, wallpaper(id, wide, dusk)), wide, ground)) > 0.062
    )
      dusk += 0.05
    if (dusk > 0.4) console.warn(`${id}-${side} had to be darkened by ${Math.round(dusk * 100)} %`)
    await save(`${id}-${side}`, svg(wide, 1000, wallpaper(id, wide, dusk)), width, height, 0.78)
  }
  const both =
    `<g transform="translate(0 -260) scale(0.77)">${wallpaper(id, 520)}</g>` +
    `<g transform="translate(50 84) scale(0.75)">${buddy}</g>`
  await save(`${id}-thumb`, svg(400, 400, both), 320, 320, 0.8)
}
await browser.close()

function svg(width, height, inside) {
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">${inside}</svg>`
}

/** Browsers draw and write WebP; nothing else is needed. */
async function save(name, source, width, height, quality) {
  const url = await page.evaluate(
    async ([drawing, w, h, q]) => {
      const image = new Image()
      image.src = `data:image/svg+xml;charset=utf-8,${encodeURIComponent(drawing)}`
      await image.decode()
      const canvas = document.createElement('canvas')
      Object.assign(canvas, { width: w, height: h })
      canvas.getContext('2d').drawImage(image, 0, 0, w, h)
      return canvas.toDataURL('image/webp', q)
    },
    [source, width, height, quality],
  )
  writeFileSync(`${folder}/${name}.webp`, Buffer.from(url.split(',')[1], 'base64'))
}

/** The luminance of the brightest spot as the app shows it, darkened towards the foot; the moon and small lights aside. */
function brightestGround(source, wide, ground) {
  return page.evaluate(
    async ([drawing, w, colour]) => {
      const image = new Image()
      image.src = `data:image/svg+xml;charset=utf-8,${encodeURIComponent(drawing)}`
      await image.decode()
      const [columns, rows] = [Math.round(w / 40), 25]
      const canvas = document.createElement('canvas')
      Object.assign(canvas, { width: w, height: 1000 })
      const context = canvas.getContext('2d', { willReadFrequently: true })
      context.drawImage(image, 0, 0)
      const scrim = context.createLinearGradient(0, 0, 0, 1000)
      for (const [at, share] of [
        [0, 0.18],
        [0.3, 0],
        [0.62, 0.4],
        [1, 0.7],
      ])
        scrim.addColorStop(
          at,
          `${colour}${Math.round(share * 255)
            .toString(16)
            .padStart(2, '0')}`,
        )
      context.fillStyle = scrim
      context.fillRect(0, 0, w, 1000)
      let brightest = 0
      for (let row = 0; row < rows; row++) {
        for (let column = 0; column < columns; column++) {
          if (row < 7 && column > columns - 10) continue
          const { data } = context.getImageData(column * 40, row * 40, 40, 40)
          let sum = 0
          for (let at = 0; at < data.length; at += 4) {
            const [r, g, b] = [0, 1, 2].map((channel) => (data[at + channel] / 255) ** 2.2)
            sum += 0.2126 * r + 0.7152 * g + 0.0722 * b
          }
          brightest = Math.max(brightest, sum / (data.length / 4))
        }
      }
      return brightest
    },
    [source, wide, ground],
  )
}
