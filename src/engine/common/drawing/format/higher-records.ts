import { later, record, type AnyRecord, type FieldRecord, type Kind } from '../../base/records/records'

/** Placeholder for classes that aren't loaded. */
const nothing: AnyRecord = class extends record({}) {}
const classes = { geometry: nothing, textListStyle: nothing }

/** Registers a class when it is loaded. Drawing records can then contain its records without depending on it. */
export function registerHigherRecord(name: keyof typeof classes, type: AnyRecord): void {
  classes[name] = type
}

/** Returns the kind of a field that contains a record of a class registered with `registerHigherRecord`. */
export function higherRecord(name: keyof typeof classes): Kind<FieldRecord, Readonly<FieldRecord> | undefined> {
  return later(() => classes[name])
}
