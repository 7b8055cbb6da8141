// The calls by which a white-label page talks to the app. Each goes to an address in the app's own scheme.
(() => {
  function go(request) {
    const url = `orlani-api://${request}`;
    // A browser cannot see a frame go to such an address, so there the page says where it would go.
    if (window.parent === window) window.location = url;
    else window.parent.postMessage({ type: 'orlani:navigate', url }, location.origin);
  }

  // Touch screens show the pressed styles only on a page that listens for touches.
  document.addEventListener('touchstart', () => {}, { passive: true });

  window.orlani = {
    api: {
      view: { close: () => go('view/close'), ready: () => go('view/ready') },
      actionSheet: { show: () => go('actionsheet/show') },
      login: (address) => go(`login?url=${address}`),
      link: {
        internal: (address) => go(`link/internal?url=${address}`),
        external: (address) => go(`link/external?url=${address}`),
      },
    },
  };
})();
