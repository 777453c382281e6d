import type { CPdfField } from './field'

/** Settings of a field that only this editor uses. */
export interface FieldMeta {
  readonly placeholder?: string | undefined
  /** Regular expression that the entered text must match. */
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
