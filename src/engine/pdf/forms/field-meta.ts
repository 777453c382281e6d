import type { CPdfField } from './field'

/** Settings that this editor keeps with a field. */
export interface FieldMeta {
  readonly placeholder?: string | undefined
  /** The pattern that entries have to match. */
  readonly regular?: string | undefined
}

export function readFieldMeta({ props }: CPdfField): FieldMeta {
  try {
    const meta: unknown = JSON.parse(props.meta ?? '{}')
    return typeof meta === 'object' && meta !== null ? meta : {}
  } catch {
    return {}
  }
}
