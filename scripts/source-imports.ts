/**
 * Lets Node load modules of `src/`, whose imports have no file extension. Import this file first and then load them
 * with `import()`, or start a script with `node --import ./scripts/source-imports.ts`.
 */
import { registerHooks } from 'node:module'

registerHooks({
  resolve(specifier, context, next) {
    if (/^node:|\.[mc]?[jt]sx?$/.test(specifier)) return next(specifier, context)
    // Imports of package files can lack the extension too.
    const [first, second] = specifier.startsWith('.') ? [`${specifier}.ts`, specifier] : [specifier, `${specifier}.js`]
    try {
      return next(first, context)
    } catch {
      return next(second, context)
    }
  },
})
