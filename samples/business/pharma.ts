// Aldermoor Therapeutics, an invented drug maker with invented brands.

/** With the net price of a prescription, the monthly prescriptions of a typical territory, and their monthly growth. */
export const BRANDS = [
  { name: 'Corvessa', price: 212, volume: 2400, growth: 1.012 },
  { name: 'Respirel', price: 148, volume: 3100, growth: 0.996 },
  { name: 'Neuravia', price: 385, volume: 620, growth: 1.045 },
];

/** City, state and telephone area code. */
export const TERRITORIES = `
  Atlanta GA 404, Austin TX 512, Baltimore MD 410, Birmingham AL 205, Boston MA 617, Buffalo NY 716,
  Charlotte NC 704, Chicago IL 312, Cincinnati OH 513, Cleveland OH 216, Columbus OH 614, Dallas TX 214,
  Denver CO 303, Detroit MI 313, Hartford CT 860, Houston TX 713, Indianapolis IN 317, Jacksonville FL 904,
  Kansas City MO 816, Las Vegas NV 702, Los Angeles CA 213, Louisville KY 502, Memphis TN 901, Miami FL 305,
  Milwaukee WI 414, Minneapolis MN 612, Nashville TN 615, New Orleans LA 504, New York NY 212, Orlando FL 407,
  Philadelphia PA 215, Phoenix AZ 602, Pittsburgh PA 412, Portland OR 503, Richmond VA 804, Sacramento CA 916,
  San Diego CA 619, Seattle WA 206, St. Louis MO 314, Tampa FL 813`
  .split(',')
  .map((entry) => {
    const words = entry.trim().split(' ');
    const [state, areaCode] = words.splice(-2);
    return { city: words.join(' '), state, areaCode };
  });
