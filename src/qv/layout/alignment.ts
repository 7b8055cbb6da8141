import { register } from 'qv/utils/register';

/** Horizontal and vertical alignments of text and content. */
export const Alignment = {
  LEFT: 'left',
  CENTER: 'center',
  RIGHT: 'right',
  JUSTIFY: 'justify',
  PARAGRAPH: 'paragraph',
  TOP: 'top',
  MIDDLE: 'middle',
  BOTTOM: 'bottom',
} as const;

export type Alignment = (typeof Alignment)[keyof typeof Alignment];

register('qv.layout.Alignment', Alignment);
