/*
 * Lists the models that the lab page offers, each with a button label, a download address and a
 * note on memory.
 */
import { MODEL_HUB } from '#config/deployment/models.ts'

export interface Candidate {
  readonly name: string
  readonly url: string
  readonly note: string
}

/**
 * Shown in this order. Each address names one commit and not a branch, so the file behind it stays
 * the same.
 */
export const CANDIDATES: readonly Candidate[] = [
  {
    name: 'LFM2.5-350M · 219MB — proven-on-iPhone floor',
    url: `${MODEL_HUB}/LiquidAI/LFM2.5-350M-GGUF/resolve/657e078c94084481950a2d555a941481f715536b/LFM2.5-350M-Q4_0.gguf`,
    note: '~450MB runtime',
  },
  {
    name: 'Qwen3.5-0.8B IQ4_XS · 493MB — DeltaNet, tiny KV',
    url: `${MODEL_HUB}/unsloth/Qwen3.5-0.8B-GGUF/resolve/6ab461498e2023f6e3c1baea90a8f0fe38ab64d0/Qwen3.5-0.8B-IQ4_XS.gguf`,
    note: '~850MB runtime',
  },
  {
    name: 'LFM2.5-1.2B Q4_0 · 696MB — THE #1 pick (IFEval 86)',
    url: `${MODEL_HUB}/LiquidAI/LFM2.5-1.2B-Instruct-GGUF/resolve/8ed288026e23958ad9dfa92d53ed773a8eee7125/LFM2.5-1.2B-Instruct-Q4_0.gguf`,
    note: '~1.0GB runtime — the 6GB-iPhone test',
  },
]
