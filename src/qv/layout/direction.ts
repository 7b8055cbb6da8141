import { register } from 'qv/utils/register';

/** The eight directions of a movement. Each can also be written as its own value. */
export const Direction = {
  UP: 'up',
  DOWN: 'down',
  LEFT: 'left',
  RIGHT: 'right',
  UP_LEFT: 'upLeft',
  UP_RIGHT: 'upRight',
  DOWN_LEFT: 'downLeft',
  DOWN_RIGHT: 'downRight',
  up: 'up',
  down: 'down',
  left: 'left',
  right: 'right',
  upLeft: 'upLeft',
  upRight: 'upRight',
  downLeft: 'downLeft',
  downRight: 'downRight',
} as const;

export type Direction = (typeof Direction)[keyof typeof Direction];

register('qv.layout.Direction', Direction);
