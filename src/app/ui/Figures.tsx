import type { FactList } from './Facts.tsx'

/** Market figures side by side, each under its name. A value that is missing or false is left out. */
export function Figures({ figures }: { figures: FactList }) {
  return (
    <dl className="z-figures">
      {Object.entries(figures).map(
        ([name, value]) =>
          value !== undefined &&
          value !== false && (
            <div key={name}>
              <dt>{name}</dt>
              <dd>{value}</dd>
            </div>
          ),
      )}
    </dl>
  )
}
