/** Numbers from 2,500 to 2,999 for changes of lists, and for the classes of their objects (see `ZylDFH`). */
export const NumberingDFH = {
  Table: 2500,
  Definition: 2501,
  Instance: 2502,

  TableAddItems: 2510,
  TableRemoveItems: 2511,

  DefinitionStyleLink: 2520,
  DefinitionNumStyleLink: 2521,
  DefinitionKind: 2522,

  InstanceDefinition: 2530,
  InstanceOverrides: 2531,

  /** Number for the first level. The numbers for the other levels follow. */
  DefinitionLevel: 2540,
} as const
