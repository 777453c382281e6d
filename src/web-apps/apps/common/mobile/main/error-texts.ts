import { c_oZylError, type ErrorId } from '../../../../../engine/common/base/constants/error-ids'

const names = new Map<ErrorId, string>(Object.entries(c_oZylError.ID).map(([name, id]) => [id, name]))

/** The last part of the key of an error's text. */
export function errorTextName(id: ErrorId): string {
  return `error${(names.get(id) ?? 'Default').replace(/Error$/, '')}`
}
