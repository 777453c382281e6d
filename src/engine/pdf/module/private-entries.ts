import type { PDFDict } from '@cantoo/pdf-lib'

/** Matches the names that programs use for data of their own: they begin with the prefix of the program, or with "XX". */
const privateName = /^\/(?:[^:_]{1,4}[:_]|XX)/

/**
 * Deletes what other programs have stored in an annotation for themselves. This can be a copy of the whole annotation,
 * with its old texts.
 */
export function forgetPrivateEntries(annotation: PDFDict): void {
  for (const name of annotation.keys()) if (privateName.test(name.asString())) annotation.delete(name)
}
