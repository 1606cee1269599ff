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

/** Inputs that nobody types words into. */
const WORDLESS = new Set(['checkbox', 'color', 'file', 'hidden', 'radio', 'range'])

/** What is typed passes the fields of the kit, which keep a recovery phrase or a key to themselves. */
const textField = {
  create: (context) => {
    if (/[\\/]src[\\/]app[\\/]ui[\\/]/.test(context.filename)) return {}
    const report = (node) => context.report({ node, message: 'Text is typed only into fields of app/ui.' })
    return {
      JSXOpeningElement(node) {
        const type = node.attributes.find(({ name }) => name?.name === 'type')?.value?.value
        const { name } = node.name
        if (name === 'textarea' || (name === 'input' && !WORDLESS.has(type))) report(node)
      },
      CallExpression(node) {
        const [tag] = node.arguments
        const called = node.callee.property?.name ?? node.callee.name
        if (/^(createElement|element)$/.test(called) && /^(input|textarea)$/.test(tag?.value)) report(node)
      },
    }
  },
}

export default { meta: { name: 'zelvar' }, rules: { 'effect-answer': effectAnswer, 'text-field': textField } }
