import 'css/floating.css';

/** The classes of the style sheet's two animations for things that float, and how long each of them takes. */
export const POP_IN = 'pop in';
export const POP_OUT = 'pop out reverse';
export const POP_MS = 300;
