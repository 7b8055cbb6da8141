export { ResourceAccessType } from 'qv/api/v1/resource-access-type';
