/** Made by tools/template-plugin.ts. */
declare module '*.html' {
  const template: import('qv/core/template').Template;
  export default template;
}
