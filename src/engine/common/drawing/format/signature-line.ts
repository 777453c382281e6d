import { bool, byte, record, string } from '../../base/records/records'

/** Turns a shape into a line for somebody's signature. */
export class CSignatureLine extends record(
  {
    id: string,
    /** Whether the date of signing is displayed beside the signature. */
    showDate: bool,
    instructions: string,
    signer: string,
    /** Text below the signer's name, such as a job title. */
    signer2: string,
    email: string,

    // Fields that are only used in files and for signing

    addlXml: string,
    allowComments: bool,
    ext: byte,
    /** Whether the shape is a signature line. Undefined means true. */
    isSignatureLine: bool,
    provId: string,
    instructionsSet: bool,
    provUrl: string,
  },
  'flags',
) {}
