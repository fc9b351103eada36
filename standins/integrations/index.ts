/*
 * Starts three local services side by side and joins them into one object with their addresses,
 * their merged controls, and one switch and one stop for them all. Those addresses go on to
 * integrationSettings, which pairs the forwarder's with the credentials for a terminal.
 */
import { DISPLAY_TOKEN, startDisplay } from './display';
import { FORWARDER_ACCOUNT, startForwarder } from './forwarder';
import { startWebhookTarget } from './webhookTarget';

/** The GrabFood forwarder, a Druvex display and a target for webhooks. */
export async function startIntegrations() {
  const [forwarder, display, target] = await Promise.all([startForwarder(), startDisplay(), startWebhookTarget()]);
  const services = [forwarder.service, display.service, target.service];
  return {
    addresses: {
      forwarder: forwarder.service.address,
      display: display.service.address,
      webhookTarget: target.service.address,
    },
    controls: { ...forwarder.controls, ...display.controls, ...target.controls },
    // The three drop out and come back together. Their addresses stay valid, since the servers go
    // on listening meanwhile.
    setReachable(reachable: boolean) {
      for (const service of services) service.setReachable(reachable);
    },
    stop: () => Promise.all(services.map((service) => service.stop())),
  };
}

export type Integrations = Awaited<ReturnType<typeof startIntegrations>>;

/** The settings with which a terminal is let in. */
export function integrationSettings({ forwarder }: Integrations['addresses']) {
  return {
    EXTERNAL_KDS_TOKEN: DISPLAY_TOKEN,
    GRAB_FORWARDER_BASE_URL: forwarder,
    GRAB_FORWARDER_USERNAME: FORWARDER_ACCOUNT.username,
    GRAB_FORWARDER_PASSWORD: FORWARDER_ACCOUNT.password,
  };
}
