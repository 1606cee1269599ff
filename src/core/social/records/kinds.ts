// The kind byte of an inscription. Other devices read it, so a number never changes.

export const KIND_POST = 0
export const KIND_REPLY = 1
export const KIND_PROFILE = 10
export const KIND_BRETHEL = 11
export const KIND_JOIN = 12
export const KIND_INVITE = 13
export const KIND_BRETHEL_POST = 14
export const KIND_STATEMENT = 15
export const KIND_CALL = 16
