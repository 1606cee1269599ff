import { useEffect, useLayoutEffect, useReducer, useRef } from 'react'

import { lineHeightOf } from './lineHeightOf.ts'
import { useSecretT } from './secretTexts.ts'
import { wrapSecretLines, type SecretWrap } from './wrapSecretLines.ts'

/**
 * A phrase, a key or a code, drawn and never written: the eye reads it, but selection, copying, translation,
 * autofill, screen readers and other apps find only the label. It takes font and colour from its place.
 */
export function SecretText({
  text,
  className = '',
  wrap = 'none',
  label,
  align = 'left',
}: {
  text: string
  className?: string
  wrap?: SecretWrap
  label?: string
  align?: 'left' | 'center'
}) {
  const t = useSecretT()
  const host = useRef<HTMLSpanElement>(null)
  const canvas = useRef<HTMLCanvasElement>(null)
  const [drawing, redraw] = useReducer((count: number) => count + 1, 0)
  useLayoutEffect(() => {
    if (host.current && canvas.current) draw(host.current, canvas.current, { text, wrap, align })
  }, [text, wrap, align, drawing])
  useEffect(() => {
    if (!host.current) return undefined
    return watchLook(host.current, wrap, redraw)
  }, [wrap])
  return (
    <span
      ref={host}
      className={`z-secret ${wrap === 'none' ? '' : 'z-secret--block'} ${className}`}
      role="img"
      aria-label={label ?? t('secret.hidden')}
      data-secret=""
    >
      <canvas ref={canvas} aria-hidden="true" />
    </span>
  )
}

interface Drawing {
  text: string
  wrap: SecretWrap
  align: 'left' | 'center'
}

function draw(host: HTMLElement, canvas: HTMLCanvasElement, { text, wrap, align }: Drawing): void {
  const pen = canvas.getContext('2d')
  if (!pen) return
  const style = getComputedStyle(host)
  const dress = () => {
    pen.font = `${style.fontStyle} ${style.fontWeight} ${style.fontSize} ${style.fontFamily}`
    if ('letterSpacing' in pen && style.letterSpacing !== 'normal') pen.letterSpacing = style.letterSpacing
  }
  dress()
  const lineHeight = lineHeightOf(style)
  const width = wrap === 'none' ? Math.ceil(pen.measureText(text).width) + 2 : roomOf(host)
  const lines = wrapSecretLines(pen, text, width, wrap)
  const height = Math.max(1, Math.ceil(lineHeight * lines.length))

  const ratio = Math.max(1, devicePixelRatio)
  canvas.width = Math.ceil(width * ratio)
  canvas.height = Math.ceil(height * ratio)
  canvas.style.width = `${width}px`
  canvas.style.height = `${height}px`
  pen.scale(ratio, ratio)
  pen.clearRect(0, 0, width, height)
  dress() // a new size made the pen forget it
  pen.fillStyle = style.color
  pen.textBaseline = 'middle'
  pen.textAlign = align
  for (const [at, line] of lines.entries()) {
    pen.fillText(line, align === 'center' ? width / 2 : 0, (at + 0.5) * lineHeight)
  }
}

function roomOf(host: HTMLElement): number {
  return Math.max(24, Math.floor(host.clientWidth || host.parentElement?.clientWidth || 240))
}

/** Calls `redraw` when the skin, the fonts, the zoom or the width changes. */
function watchLook(host: HTMLElement, wrap: SecretWrap, redraw: () => void): () => void {
  const end = new AbortController()
  const skin = new MutationObserver(redraw)
  skin.observe(document.documentElement, { attributeFilter: ['class', 'data-theme', 'style'] })
  document.fonts?.addEventListener('loadingdone', redraw, { signal: end.signal })

  let ratio = devicePixelRatio
  const zoom = () => {
    if (ratio !== devicePixelRatio) redraw()
    ratio = devicePixelRatio
  }
  window.addEventListener('resize', zoom, { signal: end.signal })

  let width = host.clientWidth
  const room = new ResizeObserver(() => {
    if (width !== host.clientWidth) redraw()
    width = host.clientWidth
  })
  if (wrap !== 'none') room.observe(host)
  return () => {
    end.abort()
    skin.disconnect()
    room.disconnect()
  }
}
