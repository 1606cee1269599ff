/*
 * Feeds three trading charts with made-up data inside one panel: two growth curves, a yield
 * breakdown and a month of daily decisions. The curve points are computed, while the marker, the
 * deposit line and the net total are typed in by hand and have to be kept in step with them.
 */
import { Pane } from '#app/ui/Pane.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { AprBars } from '#app/ui/trade/AprBars.tsx'
import { DayBars } from '#app/ui/trade/DayBars.tsx'
import { LoopChart } from '#app/ui/trade/LoopChart.tsx'

/**
 * Continuous growth at a yearly rate, sampled every 45 days. The loop starts at 98 with 0.3 and
 * reaches about 113.6 on day 180; holding starts at 100 with 0.09 and reaches about 104.5. They
 * meet near day 35, where the "Even" marker sits, so a new start or rate means moving that marker.
 */
const growth = (start: number, rate: number) =>
  [0, 45, 90, 135, 180].map((x) => ({ x, y: start * Math.exp((rate * x) / 365) }))

/**
 * The remainders vary the day bars without random numbers, so each render looks the same. Index 3,
 * "Mar 4", gets 3 good, 2 bad and 0 rest; index 5, "Mar 6", gets 0, 0 and 1.
 */
export function Curves() {
  return (
    <Panel label="Curves">
      <PanelBar title="Curves" onClose={() => undefined} />
      <Pane>
        <LoopChart
          label="Growth"
          series={[
            { key: 'loop', label: 'Loop', color: 'accent', points: growth(98, 0.3), fill: true },
            { key: 'hold', label: 'Holding', color: 'dim', points: growth(100, 0.09), dashed: true },
          ]}
          markers={[{ x: 35, label: 'Even' }]}
          hlines={[{ y: 100, label: 'Deposit' }]}
          fmtX={(x) => `${x} d`}
          fmtY={(y) => y.toFixed(0)}
        />
        <AprBars
          bars={[
            { label: 'Yield', value: 54 },
            { label: 'Loan', value: -25 },
          ]}
          total={{ label: 'Net', value: 29 }}
          format={(value) => `${value}%`}
        />
        <DayBars
          label="Decisions"
          bars={Array.from({ length: 30 }, (_, at) => ({
            day: `Mar ${at + 1}`,
            title: `${at % 5} approved`,
            good: at % 5,
            bad: at % 7 === 3 ? 2 : 0,
            rest: at % 11 === 5 ? 1 : 0,
          }))}
        />
      </Pane>
    </Panel>
  )
}
