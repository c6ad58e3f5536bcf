// Lets a page with `#iphone` behind its address believe that it runs in the phone shell of an iPhone, one that was built
// with the plugin for the rooms of Apple Home. The homes in there are the demo's own.
/* global DEMO_CONTROL_URL */
if (location.hash === '#iphone') {
  const methods = ['listHomes', 'hasBridge', 'preview', 'assign'];
  // Official plugins do what they do in browsers.
  window.veskSealsFrames = true;
  window.CapacitorCustomPlatform = { name: 'ios', plugins: {} };
  window.Capacitor = {
    getPlatform: () => 'ios',
    isNativePlatform: () => true,
    PluginHeaders: [{ name: 'HomeKitRooms', methods: methods.map((name) => ({ name, rtype: 'promise' })) }],
    nativePromise: async (_plugin, method, options = {}) => {
      const address = `${DEMO_CONTROL_URL}/apple/${method}`;
      const reply = await fetch(address, { method: 'POST', body: JSON.stringify(options) });
      if (!reply.ok) throw new Error(await reply.text());
      return reply.json();
    },
  };
}
