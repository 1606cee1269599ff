import { type FamilyName, families } from './families.ts'
import type { Access } from './Family.ts'

export interface Declaration {
  family: FamilyName
  access: Access
  argumentCount: number
}

/** Nothing for a name that no family declares, which includes inherited ones such as "constructor". */
export function declarationOf(method: string): Declaration | undefined {
  for (const [family, methods] of Object.entries(families)) {
    if (!Object.hasOwn(methods, method)) continue
    const [access, argumentCount] = Reflect.get(methods, method) as [Access, number]
    return { family: family as FamilyName, access, argumentCount }
  }
  return undefined
}
