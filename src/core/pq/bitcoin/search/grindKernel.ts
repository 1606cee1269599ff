// The filter of `grindFilterCpu` as a compute kernel, one invocation a locktime. Both must find the same locktimes.

import type { GrindTail } from './GrindJob.ts'
import { INITIAL_STATE, ROUND_CONSTANTS } from './sha256Compress.ts'

/** Where things lie in the kernel's parameter words. A tail takes 42 of them. */
export const KERNEL_PARAMS = {
  z1: 0,
  z0: 42,
  prefixBits: 84,
  prefixCount: 85,
  from: 86,
  count: 87,
  bitmapShift: 88,
  words: 96,
}

/** The first word counts the hits; what is beyond the last slot is only counted. */
export const KERNEL_HITS = 4095

/**
 * Writes the 42 words of a tail: 8 of state, room for 32 message words, the number of blocks and
 * the locktime's offset. A tail of one block leaves 16 words as they were, which does no harm
 * because the kernel reads only as many blocks as the count says.
 */
export function writeGrindTail(
  params: Uint32Array,
  offset: number,
  { mid, words, locktimeOffset }: GrindTail,
): void {
  params.set(mid, offset)
  params.set(words, offset + 8)
  params[offset + 40] = words.length / 16
  params[offset + 41] = locktimeOffset
}

/** SHA-256's 64 rounds, written out. The letters change their roles instead of their values. */
export function wgslCompressSource(): string {
  const letters = 'abcdefgh'
  const rounds = Array.from(ROUND_CONSTANTS, (constant, round) => {
    // Instead of moving eight values, each round shifts the names by one. In round 1 the role of a
    // falls to `h`, which round 0 has just computed, and that of e to `d`. After 64 rounds, a
    // multiple of 8, every letter has its first role again, as the final additions need.
    const role = (at: number) => letters.charAt((at - (round % 8) + 8) % 8)
    const [a, b, c, d, e, f, g, h] = Array.from({ length: 8 }, (_, at) => role(at))
    // Sixteen variables serve as a ring for the message schedule: round 16 overwrites `w0`, using
    // `w1`, `w9` and `w14`.
    const word = (ahead: number) => `w${(round + ahead) % 16}`
    const schedule =
      round < 16
        ? ''
        : `${word(0)} += (rotr(${word(1)}, 7u) ^ rotr(${word(1)}, 18u) ^ (${word(1)} >> 3u)) + ${word(9)}
    + (rotr(${word(14)}, 17u) ^ rotr(${word(14)}, 19u) ^ (${word(14)} >> 10u));`
    // The order counts: `d` has to take the first sum from `h` before the second is added to it.
    // `>>> 0` keeps a constant from being printed with a minus sign, which a literal ending in `u`
    // can't have.
    return `${schedule}
  ${h} += (rotr(${e}, 6u) ^ rotr(${e}, 11u) ^ rotr(${e}, 25u)) + (${g} ^ (${e} & (${f} ^ ${g}))) + ${constant >>> 0}u + ${word(0)};
  ${d} += ${h};
  ${h} += (rotr(${a}, 2u) ^ rotr(${a}, 13u) ^ rotr(${a}, 22u)) + ((${a} & ${b}) | (${c} & (${a} | ${b})));`
  })
  const list = (count: number, line: (at: number) => string) =>
    Array.from({ length: count }, (_, at) => line(at)).join('\n  ')
  return `fn compress(state: ptr<function, array<u32, 8>>, block: ptr<function, array<u32, 16>>) {
  ${list(16, (at) => `var w${at} = (*block)[${at}];`)}
  ${list(8, (at) => `var ${letters.charAt(at)} = (*state)[${at}];`)}
  ${rounds.join('\n  ')}
  ${list(8, (at) => `(*state)[${at}] += ${letters.charAt(at)};`)}
}`
}

const initialState = INITIAL_STATE.map((word) => `${word}u`).join(', ')

/**
 * An invocation's number is x + 1,048,576 y, so a dispatch with several rows must be 4,096
 * workgroups of 256 wide, or locktimes would be skipped or repeated. The bitmap rejects first,
 * then a binary search decides, so the prefixes must be ascending. The hit counter has to be zero
 * at the start. It can end above the number of slots, so a reader must cap it, and the hits stand
 * in no particular order.
 */
export const GRIND_KERNEL = `
@group(0) @binding(0) var<storage, read> params: array<u32, ${KERNEL_PARAMS.words}>;
@group(0) @binding(1) var<storage, read> prefixes: array<u32>;
@group(0) @binding(2) var<storage, read> bitmap: array<u32>;
struct Output { count: atomic<u32>, hits: array<u32, ${KERNEL_HITS}> }
@group(0) @binding(3) var<storage, read_write> output: Output;

fn rotr(word: u32, bits: u32) -> u32 {
  return (word >> bits) | (word << (32u - bits));
}

${wgslCompressSource()}

// The first word of the double SHA-256, with the locktime in its place.
fn top(tail: u32, locktime: u32) -> u32 {
  var state: array<u32, 8>;
  for (var i = 0u; i < 8u; i++) { state[i] = params[tail + i]; }
  let offset = params[tail + 41u];
  var block: array<u32, 16>;
  for (var b = 0u; b < params[tail + 40u]; b++) {
    for (var i = 0u; i < 16u; i++) { block[i] = params[tail + 8u + 16u * b + i]; }
    for (var k = 0u; k < 4u; k++) {
      let at = offset + k;
      if (at / 64u == b) {
        block[(at % 64u) / 4u] |= ((locktime >> (8u * k)) & 255u) << (24u - 8u * (at % 4u));
      }
    }
    compress(&state, &block);
  }
  for (var i = 0u; i < 8u; i++) { block[i] = state[i]; block[i + 8u] = 0u; }
  block[8] = 0x80000000u;
  block[15] = 256u;
  state = array<u32, 8>(${initialState});
  compress(&state, &block);
  return state[0];
}

@compute @workgroup_size(256)
fn main(@builtin(global_invocation_id) id: vec3<u32>) {
  let i = id.x + id.y * 1048576u;
  if (i >= params[${KERNEL_PARAMS.count}]) { return; }
  let locktime = params[${KERNEL_PARAMS.from}] + i;
  let prefix = (top(${KERNEL_PARAMS.z1}u, locktime) - top(${KERNEL_PARAMS.z0}u, locktime)) >> (32u - params[${KERNEL_PARAMS.prefixBits}]);
  let coarse = prefix >> params[${KERNEL_PARAMS.bitmapShift}];
  if (((bitmap[coarse / 32u] >> (coarse % 32u)) & 1u) == 0u) { return; }
  var low = 0u;
  var high = params[${KERNEL_PARAMS.prefixCount}];
  while (low < high) {
    let middle = (low + high) / 2u;
    if (prefixes[middle] < prefix) { low = middle + 1u; } else { high = middle; }
  }
  if (low >= params[${KERNEL_PARAMS.prefixCount}] || prefixes[low] != prefix) { return; }
  let slot = atomicAdd(&output.count, 1u);
  if (slot < ${KERNEL_HITS}u) { output.hits[slot] = locktime; }
}
`
