import { DataObjectData } from 'qv/veveravod/client/dto/data-object-data';

/** The provider of a chart block. */
export class DtoDataObjectList extends DataObjectData {}
