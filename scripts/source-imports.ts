/**
 * Lets Node load modules of `src/`, whose imports carry no file extension: import this first, then load them with
 * `import()`, or start a script with `node --import ./scripts/source-imports.ts`.
 */
import { registerHooks } from 'node:module'

registerHooks({
  resolve(specifier, context, next) {
    if (!specifier.startsWith('.') || /\.[mc]?[jt]sx?$/.test(specifier)) return next(specifier, context)
    try {
      return next(`${specifier}.ts`, context)
    } catch {
      return next(specifier, context)
    }
  },
})
