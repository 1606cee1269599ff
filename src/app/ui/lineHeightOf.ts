/** The line height of an element's text in CSS pixels, also where the style only says "normal". */
export function lineHeightOf(style: CSSStyleDeclaration): number {
  const lineHeight = Number.parseFloat(style.lineHeight)
  if (lineHeight > 0) return lineHeight
  return (Number.parseFloat(style.fontSize) || 14) * 1.3
}
