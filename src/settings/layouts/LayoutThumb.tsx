/*
 * Turns the shapes computed for a layout into an SVG, where the paint of a shape picks its CSS
 * class. It is hidden from screen readers, so the words must stand beside it.
 */
import type { LayoutSpec } from '#app/settings/core/layouts.ts'

import { drawLayout } from './drawLayout.ts'

export function LayoutThumb({ spec }: { spec: LayoutSpec }) {
  // The frame is inset by 0.4, so a stroke up to 0.8 wide isn't cut at the edge.
  const { width, height, shapes } = drawLayout(spec)
  return (
    <svg className="z-sketch" viewBox={`0 0 ${width} ${height}`} aria-hidden="true">
      <g>
        <rect className="z-sketch__frame" x={0.4} y={0.4} width={width - 0.8} height={height - 0.8} rx={5} />
        {shapes.map((shape, at) =>
          shape.is === 'rect' ? (
            <rect
              key={at}
              className={`z-sketch__${shape.paint}`}
              x={shape.x}
              y={shape.y}
              width={shape.width}
              height={shape.height}
              rx={shape.round}
            />
          ) : (
            <circle key={at} className={`z-sketch__${shape.paint}`} cx={shape.x} cy={shape.y} r={shape.r} />
          ),
        )}
      </g>
    </svg>
  )
}
