// A page that tells whether this device can make the circuit proofs of hidden balances. Nothing is stored or sent. Its title
// repeats the outcome, for whoever watches many devices.

import { showPage } from '#app/ui/showPage.ts'
import { circuitSelfTest } from '#privacy/circuits/circuitSelfTest.ts'
import './proverCheck.css'

import { checkProver } from './checkProver.ts'

const text = new Text('Checking this device…')
showPage(text)
const lines: string[] = []
const outcome = await checkProver(circuitSelfTest, (line) => {
  lines.push(line)
  text.data = lines.join('\n')
})
document.title = `zkcheck ${JSON.stringify(outcome)}`
