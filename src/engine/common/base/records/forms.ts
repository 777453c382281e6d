/** Formats in which files store records. Each one is a small table beside the code of its file format. */
export { attributeBlock, attributesAlone, countedRecords } from './attribute-block-forms'
export type { Form } from './form'
export { attributes, type Attributes } from './named-forms'
export { SharedReading } from './shared-reading'
export { keepRest, UnreadRecords, writeUnread } from './unread-records'
export { childRecords, propertyList, recordList, recordsOf, repeated } from './type-length-forms'
