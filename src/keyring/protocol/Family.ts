/** A `gated` method passes the signing confirmation before it reaches the worker; an `open` one does not. */
export type Access = 'gated' | 'open'

/** A name that promises a signature, a payment or a secret cannot be declared open. */
type AccessOf<Name> = Name extends `${'sign' | 'send' | 'reveal' | 'export'}${string}` ? 'gated' : Access

type ArgumentCount<Method> = Method extends (...args: infer Args) => unknown
  ? Required<Args>['length']
  : never

declare const methods: unique symbol

/** What is known of a family's methods at run time. Arguments beyond the count never reach the signer. */
export type Family<Methods> = {
  readonly [Name in keyof Methods]: readonly [
    access: AccessOf<Name>,
    argumentCount: ArgumentCount<Methods[Name]>,
  ]
} & {
  /** Never set: it carries the signatures for `MethodsOf`. */
  readonly [methods]?: Methods
}

export type MethodsOf<Declared> = Declared extends { readonly [methods]?: infer Methods } ? Methods : never
