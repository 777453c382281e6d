/**
 * Lets Node load modules of `src/`, whose imports carry no file extension: import this first, then load them with
 * `import()`, or start a script with `node --import ./scripts/source-imports.ts`.
 */
import { registerHooks } from 'node:module'

registerHooks({
  resolve(specifier, context, next) {
    if (/^node:|\.[mc]?[jt]sx?$/.test(specifier)) return next(specifier, context)
    // Files of packages can be named without it, too.
    const [first, second] = specifier.startsWith('.') ? [`${specifier}.ts`, specifier] : [specifier, `${specifier}.js`]
    try {
      return next(first, context)
    } catch {
      return next(second, context)
    }
  },
})
