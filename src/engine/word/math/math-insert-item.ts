import type { FieldRecord } from '../../common/base/records/records'
import type { CRunProps } from '../text/props/run-props'

/** What is to come into an equation: see `insertMath`. */
export class CMathInsertItem {
  /** A `MathKind`. Without one, the text stands alone. */
  readonly kind: number | undefined
  /** Of the record that the kind has. */
  readonly props: Readonly<FieldRecord> | undefined
  /** On top of what the text at the cursor has. */
  readonly runProps: Readonly<CRunProps> | undefined
  /** Fills the base of the object, the numerator of a fraction, or the first cell. */
  readonly text: string

  constructor(
    kind?: number,
    given: {
      readonly props?: Readonly<FieldRecord>
      readonly runProps?: Readonly<CRunProps>
      readonly text?: string
    } = {},
  ) {
    this.kind = kind
    this.props = given.props
    this.runProps = given.runProps
    this.text = given.text ?? ''
  }
}
