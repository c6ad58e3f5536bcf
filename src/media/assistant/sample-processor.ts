const MODULE = './assets/worklets/samples.js';

/** Calls back with each piece of `size` samples that runs through the node; the returned work ends it. */
export async function sampleProcessor(
  context: AudioContext,
  size: number,
  onSamples: (samples: Float32Array) => void,
): Promise<{ node: AudioNode; end(): void }> {
  const worklet = await loadWorklet(context);
  return worklet
    ? ownThread(new AudioWorkletNode(context, 'samples', options(size)), onSamples)
    : pageThread(context.createScriptProcessor(size, 1, 1), onSamples);
}

const options = (size: number): AudioWorkletNodeOptions => ({
  numberOfInputs: 1,
  numberOfOutputs: 1,
  outputChannelCount: [1],
  channelCount: 1,
  channelCountMode: 'explicit',
  processorOptions: { size },
});

/** Pages without encryption have no worklets, and a content policy may forbid them. */
async function loadWorklet(context: AudioContext): Promise<boolean> {
  try {
    await context.audioWorklet.addModule(MODULE);
    return true;
  } catch {
    return false;
  }
}

function ownThread(node: AudioWorkletNode, onSamples: (samples: Float32Array) => void) {
  node.port.onmessage = ({ data }: MessageEvent<Float32Array>) => onSamples(data);
  return {
    node,
    end: () => {
      node.port.onmessage = null;
      node.port.close();
      node.disconnect();
    },
  };
}

function pageThread(node: ScriptProcessorNode, onSamples: (samples: Float32Array) => void) {
  node.onaudioprocess = ({ inputBuffer }) => onSamples(inputBuffer.getChannelData(0));
  return {
    node,
    end: () => {
      node.onaudioprocess = null;
      node.disconnect();
    },
  };
}
