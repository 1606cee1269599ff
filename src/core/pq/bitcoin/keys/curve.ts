import { secp256k1 } from '@noble/curves/secp256k1.js'

const { Fn, Fp } = secp256k1.Point

export const ORDER = Fn.ORDER
export const FIELD_PRIME = Fp.ORDER

/** 1/2 modulo the order. */
export const HALF = (ORDER + 1n) / 2n

/**
 * The x coordinate of G/2: the only known point whose x is this short. Signatures that use it as `r` save 11 bytes, and
 * anybody can make them, because the point's logarithm is known.
 */
export const R_HALF = 0x3b78ce563f89a0ed9414f5aa28ad0d96d6795f9c63n

/** Into 0 … order − 1, also from below zero. */
export const mod = (value: bigint): bigint => Fn.create(value)

export const R_HALF_INVERSE = Fn.inv(R_HALF)
