// Rules of our own for oxlint.

const EFFECT = /^use(Layout|Insertion)?Effect$/

/** A method with such a name gives back a clean-up. */
const LISTENS = /^(subscribe$|on[A-Z])/

/** The function that gives back this expression. */
function givenBackBy(node) {
  const { parent } = node
  switch (parent.type) {
    case 'ChainExpression':
    case 'LogicalExpression':
    case 'TSNonNullExpression':
      return givenBackBy(parent)
    case 'ConditionalExpression':
      return parent.test === node ? undefined : givenBackBy(parent)
    case 'ArrowFunctionExpression':
      return parent.body === node ? parent : undefined
    case 'ReturnStatement': {
      let outer = parent.parent
      while (outer && !outer.type.includes('Function')) outer = outer.parent
      return outer
    }
    default:
      return undefined
  }
}

/** React calls what an effect gives back. Types say `void` for methods that give back a promise in newer browsers. */
const effectAnswer = {
  create: (context) => ({
    CallExpression(call) {
      const { callee } = call
      const effect = givenBackBy(call)
      if (effect?.parent.type !== 'CallExpression' || !EFFECT.test(effect.parent.callee.name)) return
      const isOwn =
        callee.type === 'MemberExpression'
          ? LISTENS.test(callee.property.name)
          : context.sourceCode
              .getScope(callee)
              .references.some((one) => one.identifier === callee && one.resolved)
      if (isOwn) return
      context.report({
        node: call,
        message: 'React would call the answer as a clean-up: give the effect a body in braces.',
      })
    },
  }),
}

export default { meta: { name: 'zelvar' }, rules: { 'effect-answer': effectAnswer } }
