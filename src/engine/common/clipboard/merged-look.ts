/**
 * Returns a function that adds `around` to properties. Text of the same appearance gets the same object, so that the
 * layout compiles the formatting of a long table only once.
 */
export function mergerWith<
  Props extends { copy(): Props; merge(other: Readonly<Props>): Props; share(): Readonly<Props> },
>(around: Readonly<Props> | undefined, keepsOwn: boolean): (props: Readonly<Props>) => Readonly<Props> {
  const known = new Map<Readonly<Props>, Readonly<Props>>()
  return props => {
    if (!around) return props
    let merged = known.get(props)
    if (!merged) {
      merged = (keepsOwn ? around.copy().merge(props) : props.copy().merge(around)).share()
      known.set(props, merged)
    }
    return merged
  }
}
