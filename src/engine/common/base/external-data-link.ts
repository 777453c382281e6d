import { nested, record, string } from './records/records'

/** Identifies a linked workbook, so that the app can find it again. */
export class ReferenceData extends record({ fileKey: string, instanceId: string }, 'flags') {}

/** Link to the workbook that contains the data of a chart. */
export class ChartExternalDataLink extends record({ path: string, referenceData: nested(ReferenceData) }) {}
