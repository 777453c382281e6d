/** Lint rules for this project alone. */
import type { RuleTester } from 'oxlint/plugins-dev'

type Rule = Parameters<RuleTester['run']>[1]

/**
 * Reports literals that are spread into literals of the same kind: `{ ...{ a, b }, c }`. The compiler doesn't check the
 * names in the inner braces, so a misspelt setting would be lost.
 */
export const noSpreadLiterals: Rule = {
  meta: { fixable: 'code' },
  create: ({ report, sourceCode: { text } }) => ({
    SpreadElement(spread) {
      const { argument: inner, parent: outer } = spread
      if (inner.type !== outer.type || (inner.type !== 'ObjectExpression' && inner.type !== 'ArrayExpression')) return
      const last = (inner.type === 'ObjectExpression' ? inner.properties : inner.elements).at(-1)
      report({
        node: spread,
        message: 'Write the content of this literal directly into the outer one.',
        fix(fixer) {
          if (!last) return null
          const comments = text.slice(last.end, inner.end - 1).replace(/^\s*,/, '')
          return fixer.replaceText(spread, text.slice(inner.start + 1, last.end) + comments)
        },
      })
    },
  }),
}

/** Reports constants that are declared together at the top of a file, where there is no room for their comments. */
export const noPairedConstants: Rule = {
  create: ({ report }) => ({
    VariableDeclaration({ parent, declarations }) {
      if (parent.type !== 'Program' && parent.type !== 'ExportNamedDeclaration') return
      for (const { id, init } of declarations) {
        const value = init?.type === 'TSAsExpression' ? init.expression : init
        if (id.type !== 'ArrayPattern' || value?.type !== 'ArrayExpression') continue
        report({ node: id, message: 'Give each constant a line of its own, and a comment if its name lacks the unit.' })
      }
    },
  }),
}

export default {
  meta: { name: 'project' },
  rules: { 'no-spread-literals': noSpreadLiterals, 'no-paired-constants': noPairedConstants },
}
