import { later, record, type AnyRecord, type FieldRecord, type Kind } from '../../base/records/records'

/** Stands for classes that are not loaded. */
const nothing: AnyRecord = class extends record({}) {}
const classes = { geometry: nothing, textListStyle: nothing }

/** Drawing records have fields for records of higher layers, whose classes register here when they are loaded. */
export function registerHigherRecord(name: keyof typeof classes, type: AnyRecord): void {
  classes[name] = type
}

/** The field that holds such a record. */
export function higherRecord(name: keyof typeof classes): Kind<FieldRecord, Readonly<FieldRecord> | undefined> {
  return later(() => classes[name])
}
