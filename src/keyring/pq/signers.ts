export { pqSolanaInfo, signPqSolanaExec, signPqSolanaRotate } from './signPqSolana.ts'
export { pqAccountInfo, signPqUserOp } from './signPqUserOp.ts'
